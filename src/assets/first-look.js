/* Until the app has started, the front page stands as it stood here last: see FirstLook. */
{
  const { width, height, photo } = JSON.parse(localStorage.getItem('firstLook') ?? '{}');
  const isFrontPage = /^\/(tabs(\/tabs(\/shop-categories)?)?)?$/.test(location.pathname);
  if (isFrontPage && width === innerWidth && height === innerHeight) {
    const splash = document.getElementById('splash');
    splash.innerHTML = photo;
    splash.onclick = ({ clientX, clientY }) => (splash.dataset.tap = JSON.stringify([clientX, clientY]));
  }
}
