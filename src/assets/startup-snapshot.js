/* Shows the saved snapshot of the home page until the app has started. See StartupSnapshot. */
{
  const { width, height, photo } = JSON.parse(localStorage.getItem('firstLook') ?? '{}');
  const isHomePage = /^\/(tabs(\/tabs(\/shop-categories)?)?)?$/.test(location.pathname);
  // matchMedia avoids the extra layout that reading the window's size would force.
  if (isHomePage && matchMedia(`(width: ${width}px) and (height: ${height}px)`).matches) {
    const splash = document.getElementById('splash');
    splash.innerHTML = photo;
    splash.onclick = ({ clientX, clientY }) => (splash.dataset.tap = JSON.stringify([clientX, clientY]));
  }
}
