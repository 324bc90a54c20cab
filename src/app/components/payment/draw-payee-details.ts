const WIDTH_PX = 720;
const MARGIN_PX = 60;
const LINE_HEIGHT_PX = 44;
const FONT = 'bold 30px sans-serif';
const JPEG_QUALITY = 0.8;
/** Matches a text whose first letter belongs to a script that is written from the right. */
const STARTS_FROM_RIGHT = /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u;

/** Draws the payee's image with the details below it, and returns a JPEG data URL. A web view cannot capture itself. */
export async function drawPayeeDetails(imageUrl: string, details: string): Promise<string> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = imageUrl;
  await image.decode();

  const width = WIDTH_PX - 2 * MARGIN_PX;
  const height = (width * image.height) / image.width;
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  context.font = FONT;
  const lines = wrapLines(details, line => context.measureText(line).width <= width);
  // A new size also resets the font.
  canvas.width = WIDTH_PX;
  canvas.height = height + lines.length * LINE_HEIGHT_PX + 2 * MARGIN_PX;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, MARGIN_PX, MARGIN_PX, width, height);
  Object.assign(context, { fillStyle: '#000', font: FONT, textAlign: 'center' });
  lines.forEach((line, index) =>
    context.fillText(line, WIDTH_PX / 2, MARGIN_PX + height + (index + 1) * LINE_HEIGHT_PX, width),
  );
  return canvas.toDataURL('image/jpeg', JPEG_QUALITY);
}

/**
 * Breaks a text at its line breaks and between words, and a word that does not fit between its characters. Each line gets
 * the direction of its paragraph: a canvas draws from the left, where digits that start a line of Arabic would end it.
 */
export function wrapLines(text: string, fits: (line: string) => boolean): string[] {
  const splitWord = (word: string) =>
    Array.from(new Intl.Segmenter().segment(word), ({ segment }) => segment);
  return text.split('\n').flatMap(paragraph => {
    const lines = [''];
    const words = paragraph.split(/(?<=\s)/);
    for (const part of words.flatMap(word => (fits(word.trim()) ? word : splitWord(word)))) {
      if (!fits((lines.at(-1)! + part).trim())) lines.push('');
      lines[lines.length - 1] += part;
    }
    const direction = STARTS_FROM_RIGHT.test(paragraph) ? '\u2067' : '\u2066';
    return lines.map(line => `${direction}${line.trim()}\u2069`);
  });
}
