import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';

/** Saves an image, given as a data URL, to the phone's documents or the browser's downloads. */
export async function saveImage(name: string, dataUrl: string): Promise<void> {
  if (Capacitor.isNativePlatform()) {
    await Filesystem.writeFile({ path: name, data: dataUrl.split(',')[1]!, directory: Directory.Documents });
    return;
  }
  Object.assign(document.createElement('a'), { href: dataUrl, download: name }).click();
}
