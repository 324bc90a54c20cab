/** Viewport width in pixels, read once at startup because reading it later forces a layout of the whole page. */
export const screenWidth = innerWidth;
