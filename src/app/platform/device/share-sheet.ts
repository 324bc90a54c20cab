import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { Share } from '@capacitor/share';
import { readAsDataUrl } from './read-as-data-url.ts';

interface ShareContent {
  text?: string;
  title?: string;
  url?: string;
  /** Image URLs. The images are downloaded and shared as files. */
  imageUrls?: readonly string[];
}

/** Whether the user has closed the share sheet, on a phone or in a browser. */
function isCancelled(error: unknown): boolean {
  const { name, message } = Object(error) as Partial<Error>;
  return message === 'Share canceled' || name === 'AbortError';
}

/** Opens the system share sheet. */
@Service()
export class ShareSheet {
  /** Some desktop browsers have no share sheet. */
  readonly isSupported = Capacitor.isNativePlatform() || 'share' in navigator;

  async open({ imageUrls = [], ...message }: ShareContent): Promise<void> {
    const files = await Promise.all(imageUrls.map(downloadImage));
    try {
      if (Capacitor.isNativePlatform())
        await Share.share({ ...message, files: await Promise.all(files.map(writeToCache)) });
      else await navigator.share({ ...message, ...(files.length && { files }) });
    } catch (error) {
      if (!isCancelled(error)) throw error;
    }
  }
}

async function downloadImage(url: string): Promise<File> {
  const blob = await (await fetch(url)).blob();
  const name = new URL(url, location.href).pathname.split('/').at(-1)!;
  return new File([blob], name, { type: blob.type });
}

/** Writes the file to the cache directory, which other apps can read and the system clears when space is low. */
async function writeToCache(file: File): Promise<string> {
  const [, data = ''] = (await readAsDataUrl(file)).split(',');
  const { uri } = await Filesystem.writeFile({ path: file.name, data, directory: Directory.Cache });
  return uri;
}
