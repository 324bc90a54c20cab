import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** Downloads a PDF and returns the text of each page, without white space: text runs split words unpredictably. */
export async function readPdfPages(url: string): Promise<string[]> {
  const data = new Uint8Array(await (await fetch(url)).arrayBuffer());
  const task = getDocument({ data, verbosity: 0 });
  const file = await task.promise;
  const pages: string[] = [];
  for (let number = 1; number <= file.numPages; number++) {
    const { items } = await (await file.getPage(number)).getTextContent();
    pages.push(items.map(item => ('str' in item ? item.str.replaceAll(/\s/g, '') : '')).join(''));
  }
  await task.destroy();
  return pages;
}
