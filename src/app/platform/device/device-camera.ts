import { Service } from '@angular/core';
import { Camera } from '@capacitor/camera';

/** Keeps uploads small for mobile networks, without a visible loss. */
const JPEG_QUALITY = 0.5;
/** Artifacts are easier to see in a small image. */
const SMALL_JPEG_QUALITY = 0.8;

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
  return encodeJpeg(image, MAX_SIDE_PX, JPEG_QUALITY);
}

/** Scales a picked image down, so that it is small enough to be stored inside a document. */
export async function shrinkImage(dataUrl: string, maxSidePx: number): Promise<string> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  const fits = Math.max(image.width, image.height) <= maxSidePx;
  return fits ? dataUrl : encodeJpeg(image, maxSidePx, SMALL_JPEG_QUALITY);
}

function encodeJpeg(image: ImageBitmap | HTMLImageElement, maxSidePx: number, quality: number): string {
  const scale = Math.min(1, maxSidePx / Math.max(image.width, image.height));
  const canvas = document.createElement('canvas');
  canvas.width = image.width * scale;
  canvas.height = image.height * scale;
  const context = canvas.getContext('2d')!;
  // JPEG has no transparency, and transparent logos would turn black.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', quality);
}
