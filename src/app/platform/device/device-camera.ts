import { Service } from '@angular/core';
import { Camera } from '@capacitor/camera';

/** Keeps uploads small for mobile networks, without a visible loss. */
const JPEG_QUALITY = 0.5;
/** Artifacts are easier to see in a small image. */
const SMALL_JPEG_QUALITY = 0.8;

/** WebKit draws nothing on larger canvases. */
const MAX_SIDE_PX = 4096;

/**
 * Returns images from the camera or gallery as JPEG data URLs, in the order they were picked. An image that the device
 * cannot decode, such as HEIC in most browsers, is an empty string. The list is empty if the user cancels.
 */
@Service()
export class DeviceCamera {
  async takePhoto(): Promise<string[]> {
    return readImages(async () => [await Camera.takePhoto({ webUseInput: true })]);
  }

  async pickImage(): Promise<string[]> {
    return readImages(async () => (await Camera.chooseFromGallery({ limit: 1 })).results);
  }

  async pickImages(): Promise<string[]> {
    return readImages(async () => (await Camera.chooseFromGallery({ allowMultipleSelection: true })).results);
  }
}

/** The plugin's error codes on phones. A browser's error has only a message. */
const CANCELLED = /^OS-PLUG-CAMR-00(06|20)$|^User cancelled/;
const NOT_ALLOWED = /^OS-PLUG-CAMR-000[35]$/;

const describe = (error: unknown) => {
  const { code, message } = Object(error) as { code?: string; message?: string };
  return code ?? message ?? '';
};

/** Whether the user has denied access to the camera or the photos. */
export const isAccessDenied = (error: unknown): boolean => NOT_ALLOWED.test(describe(error));

async function readImages(request: () => Promise<readonly { webPath?: string }[]>): Promise<string[]> {
  try {
    return await toJpegDataUrls(await request());
  } catch (error) {
    if (CANCELLED.test(describe(error))) return [];
    throw error;
  }
}

/** Converts one image at a time, because a decoded photo takes about 50 MB of memory. */
async function toJpegDataUrls(images: readonly { webPath?: string }[]): Promise<string[]> {
  const urls: string[] = [];
  for (const { webPath } of images) urls.push(await toJpegDataUrl(webPath).catch(() => ''));
  return urls;
}

/** Converts an image to an upright JPEG data URL, applying its EXIF orientation. */
async function toJpegDataUrl(webPath = ''): Promise<string> {
  const image = await createImageBitmap(await (await fetch(webPath)).blob());
  const url = encodeJpeg(image, MAX_SIDE_PX, JPEG_QUALITY);
  image.close();
  return url;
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
