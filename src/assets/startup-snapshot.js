/* Shows the saved snapshot of the home page until the app has started. See StartupSnapshot. */
{
  const { width, height, photo } = JSON.parse(localStorage.getItem('firstLook') ?? '{}');
  const isHomePage = /^\/(tabs(\/tabs(\/shop-categories)?)?)?$/.test(location.pathname);
  // matchMedia avoids the extra layout that reading the window's size would force.
  if (isHomePage && matchMedia(`(width: ${width}px) and (height: ${height}px)`).matches) {
    const splash = document.getElementById('splash');
    splash.innerHTML = photo;
    splash.onclick = ({ clientX, clientY }) => (splash.dataset.tap = JSON.stringify([clientX, clientY]));
  } else {
    // While the app downloads the CPU is idle. The first use of a time zone takes 150 ms on a phone, so do it now.
    requestAnimationFrame(() =>
      setTimeout(() => new Intl.DateTimeFormat('en-CA', { timeZone: 'Asia/Kolkata' }).format()),
    );
  }
}
