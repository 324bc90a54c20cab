import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';

/** Saves an image, given as a data URL, to the phone's documents or the browser's downloads. */
export async function saveImage(name: string, dataUrl: string): Promise<void> {
  if (Capacitor.isNativePlatform()) {
    const data = dataUrl.split(',')[1]!;
    // Android 8 to 10 have no folder for documents until an app creates it.
    await Filesystem.writeFile({ path: name, data, directory: Directory.Documents, recursive: true });
    return;
  }
  Object.assign(document.createElement('a'), { href: dataUrl, download: name }).click();
}
