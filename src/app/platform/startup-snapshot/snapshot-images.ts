/** The images of the startup snapshot, which is still displayed while the app starts, by their `src` attribute. */
export const snapshotImages: ReadonlyMap<string, HTMLImageElement> = new Map(
  Array.from(document.querySelectorAll<HTMLImageElement>('#splash .snapshot img'), image => [
    image.getAttribute('src') ?? '',
    image,
  ]),
);
