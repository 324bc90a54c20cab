const WIDTH_PX = 720;
const MARGIN_PX = 60;
const LINE_HEIGHT_PX = 44;
const JPEG_QUALITY = 0.8;

/** Draws the payee's image with the details below it, and returns a JPEG data URL. A web view cannot capture itself. */
export async function drawPayeeDetails(imageUrl: string, details: string): Promise<string> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = imageUrl;
  await image.decode();

  const lines = details.split('\n');
  const width = WIDTH_PX - 2 * MARGIN_PX;
  const height = (width * image.height) / image.width;
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH_PX;
  canvas.height = height + lines.length * LINE_HEIGHT_PX + 2 * MARGIN_PX;
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, MARGIN_PX, MARGIN_PX, width, height);
  Object.assign(context, { fillStyle: '#000', font: 'bold 30px sans-serif', textAlign: 'center' });
  lines.forEach((line, index) =>
    context.fillText(line, WIDTH_PX / 2, MARGIN_PX + height + (index + 1) * LINE_HEIGHT_PX, width),
  );
  return canvas.toDataURL('image/jpeg', JPEG_QUALITY);
}
