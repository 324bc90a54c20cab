// The paths that the development server forwards to the backend. Add a new HTTP route's prefix here.
const paths = [
  'cloud',
  'files',
  'first-visit',
  'health',
  'map-tiles',
  'pay',
  'search-getSearchKey',
  'sign-in',
  'demo-pictures',
  'outbox',
  // The style sheet of the last build, which the backend's own pages use.
  'styles-\\w+.css',
  // The images in the folder `mobile`.
  'assets/img/shop-logo-center.png',
  'assets/img/shop-logo-color.png',
  'assets/img/app-icon.png',
];

export default {
  [`^/(${paths.join('|')})([/?]|$)`]: { target: `http://127.0.0.1:${process.env.BACKEND_PORT}`, ws: true },
};
