/** A media query for a mouse and a window that is wide enough for content beside the page. */
const mouse = '(hover: hover) and (pointer: fine)';

/** Matches windows that have room for the side menu next to a page. */
export const roomForSideMenu = `${mouse} and (width >= 1200px)`;

/** Whether the app is used with a mouse in a wide window, as on a laptop. */
export const isDesktop = (): boolean => matchMedia(`${mouse} and (width >= 768px)`).matches;
