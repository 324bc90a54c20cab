/** The images of the startup snapshot, which is still displayed while the app starts, by their `src` attribute. */
const images = new Map(
  Array.from(document.querySelectorAll<HTMLImageElement>('#splash .snapshot img'), image => [
    image.getAttribute('src'),
    image,
  ]),
);

/** Returns the snapshot's copy of an image if it has loaded, so that the page can show the same image at once. */
export function findSnapshotImage(url: string): HTMLImageElement | undefined {
  const image = images.get(url);
  return image?.complete && image.naturalWidth ? image : undefined;
}
