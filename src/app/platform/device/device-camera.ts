import { Service } from '@angular/core';
import { Camera } from '@capacitor/camera';

/** Keeps uploads small for mobile networks, without a visible loss. */
const JPEG_QUALITY = 0.5;

/** WebKit draws nothing on larger canvases. */
const MAX_SIDE_PX = 4096;

/** Returns images from the camera or gallery as JPEG data URLs. The methods reject if the user cancels. */
@Service()
export class DeviceCamera {
  async takePhoto(): Promise<string> {
    const { webPath } = await Camera.takePhoto({ webUseInput: true });
    return toJpegDataUrl(webPath);
  }

  async pickImage(): Promise<string> {
    const { results } = await Camera.chooseFromGallery({ limit: 1 });
    return toJpegDataUrl(results[0]?.webPath);
  }

  /** Returns any number of images, in the order they were picked. */
  async pickImages(): Promise<string[]> {
    const { results } = await Camera.chooseFromGallery({ allowMultipleSelection: true });
    return Promise.all(results.map(({ webPath }) => toJpegDataUrl(webPath)));
  }
}

/** Converts an image to an upright JPEG data URL, applying its EXIF orientation. Empty without a path. */
async function toJpegDataUrl(webPath: string | undefined): Promise<string> {
  if (!webPath) return '';
  const image = await createImageBitmap(await (await fetch(webPath)).blob());
  const scale = Math.min(1, MAX_SIDE_PX / Math.max(image.width, image.height));
  const canvas = document.createElement('canvas');
  canvas.width = image.width * scale;
  canvas.height = image.height * scale;
  const context = canvas.getContext('2d')!;
  // JPEG has no transparency, and transparent logos would turn black.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', JPEG_QUALITY);
}
