/** In pixels, from the start of the app: a browser that is asked later lays out the whole page first. */
export const screenWidth = innerWidth;
