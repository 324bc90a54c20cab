import { Service } from '@angular/core';
import { Camera } from '@capacitor/camera';

/** Small enough for a phone's network, and nobody sees the difference. */
const quality = 0.5;

/** In pixels; WebKit draws nothing on larger canvases. */
const longestSide = 4096;

/** Pictures from the camera or the phone's library, as data URLs of JPEG files. They fail when the person cancels. */
@Service()
export class DeviceCamera {
  async takePicture(): Promise<string> {
    const { webPath } = await Camera.takePhoto({ webUseInput: true });
    return asJpeg(webPath);
  }

  async choosePicture(): Promise<string> {
    const { results } = await Camera.chooseFromGallery({ limit: 1 });
    return asJpeg(results[0]?.webPath);
  }

  /** As many as the person likes, in the order in which they were picked. */
  async choosePictures(): Promise<string[]> {
    const { results } = await Camera.chooseFromGallery({ allowMultipleSelection: true });
    return Promise.all(results.map(({ webPath }) => asJpeg(webPath)));
  }
}

/** Empty without a picture. It stands upright, whichever way the phone was held. */
async function asJpeg(webPath: string | undefined): Promise<string> {
  if (!webPath) return '';
  const picture = await createImageBitmap(await (await fetch(webPath)).blob());
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  canvas.width = picture.width * scale;
  canvas.height = picture.height * scale;
  const context = canvas.getContext('2d')!;
  // JPEG has no transparency, and transparent logos would turn black.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', quality);
}
