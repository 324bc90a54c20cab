/* Until the app has started, the front page stands as it stood here last: see FirstLook. */
{
  const { width, height, photo } = JSON.parse(localStorage.getItem('firstLook') ?? '{}');
  const isFrontPage = /^\/(tabs(\/tabs(\/shop-categories)?)?)?$/.test(location.pathname);
  // Asking the window for its size would lay out the page once more.
  if (isFrontPage && matchMedia(`(width: ${width}px) and (height: ${height}px)`).matches) {
    const splash = document.getElementById('splash');
    splash.innerHTML = photo;
    splash.onclick = ({ clientX, clientY }) => (splash.dataset.tap = JSON.stringify([clientX, clientY]));
  }
}
