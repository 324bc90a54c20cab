/** Regenerates the app's image assets: node tools/images/draw.ts */
import { readFile } from 'node:fs/promises';
import { chromium } from 'playwright-core';
import sharp from 'sharp';
import { drawings } from './drawings.ts';

const assets = 'src/assets/img/';
const emojis = 'node_modules/@lobehub/fluent-emoji-3d/assets/';
const font = await readFile(
  'node_modules/@fontsource-variable/figtree/files/figtree-latin-wght-normal.woff2',
  'base64',
);

const browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
const page = await browser.newPage({ deviceScaleFactor: 3 });
for (const { file, width, height, html } of drawings) {
  await page.setViewportSize({ width, height });
  await page.setContent(`<style>
    @font-face { font-family: Figtree; font-weight: 300 900; src: url(data:font/woff2;base64,${font}) }
    body { margin: 0; height: 100vh; overflow: hidden }
  </style>${html}`);
  await page.evaluate('document.fonts.ready');
  const drawn = sharp(await page.screenshot({ omitBackground: true }));
  // A palette makes the files much smaller with no visible difference.
  await (file.endsWith('png') ? drawn.png({ palette: true, quality: 90 }) : drawn).toFile(file);
}
await browser.close();

await sharp(`${emojis}1f6f5.webp`).resize(144).png({ palette: true }).toFile(`${assets}delivery-bike.png`);
