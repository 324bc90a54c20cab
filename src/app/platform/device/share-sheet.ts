import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { Share } from '@capacitor/share';

export interface ShareContent {
  text?: string;
  title?: string;
  url?: string;
  /** Addresses of pictures; other apps get the pictures themselves. */
  pictures?: readonly string[];
}

/** Hands something over to another app of the person's choice. */
@Service()
export class ShareSheet {
  /** Some browsers on computers have none. */
  readonly isThere = Capacitor.isNativePlatform() || 'share' in navigator;

  async open({ pictures = [], ...message }: ShareContent): Promise<void> {
    const files = await Promise.all(pictures.map(load));
    if (Capacitor.isNativePlatform())
      await Share.share({ ...message, files: await Promise.all(files.map(keep)) });
    else await navigator.share({ ...message, ...(files.length && { files }) });
  }
}

async function load(address: string): Promise<File> {
  const picture = await (await fetch(address)).blob();
  const name = new URL(address, location.href).pathname.split('/').at(-1)!;
  return new File([picture], name, { type: picture.type });
}

/** Other apps can read files from this folder; the phone empties it when it needs the room. */
async function keep(file: File): Promise<string> {
  const [, data = ''] = (await dataUrlOf(file)).split(',');
  const { uri } = await Filesystem.writeFile({ path: file.name, data, directory: Directory.Cache });
  return uri;
}

function dataUrlOf(file: File): Promise<string> {
  return new Promise((read, failed) => {
    const reader = new FileReader();
    reader.onload = () => read(reader.result as string);
    reader.onerror = () => failed(reader.error);
    reader.readAsDataURL(file);
  });
}
