import { chromium, type BrowserContext } from 'playwright-core';
import { BackendProcess } from '../../testing/backend-process.ts';
import { median, milliseconds } from './timing.ts';

interface AppStart {
  /** Milliseconds until something of the shop shows, its name at least. */
  firstContent: number;
  /** Milliseconds until there are products on the screen, with their pictures. */
  firstProducts: number;
  /** Milliseconds until the first screen can be used. */
  firstScreen: number;
  /** How far things jumped meanwhile; up to 0.1 nobody is disturbed. */
  layoutShift: number;
  /** Over the network, until everything is quiet. */
  kilobytes: number;
}

/** A phone of the middle class: a fourth of this machine's speed, on an ordinary 4G network. */
const slower = 4;
const network = { offline: false, latency: 70, downloadThroughput: 9e6 / 8, uploadThroughput: 3e6 / 8 };

/** Milliseconds in which somebody looks around before they leave. */
const visit = 5000;

/** Runs in the page, before anything of the app does. */
const watchPaints = `
  const seen = (globalThis.appStart = { firstContent: 0, firstProducts: 0, firstScreen: 0, layoutShift: 0 });
  const watch = (type, note) =>
    new PerformanceObserver(list => list.getEntries().forEach(note)).observe({ type, buffered: true });
  watch('paint', paint => { if (paint.name === 'first-contentful-paint') seen.firstContent = paint.startTime; });
  watch('layout-shift', shift => { if (!shift.hadRecentInput) seen.layoutShift += shift.value; });

  const isThere = picture => {
    const { top, height } = picture.getBoundingClientRect();
    return height > 0 && top < innerHeight && picture.complete && !picture.src.includes('preloader');
  };
  const areProductsThere = () => {
    const ofLastVisit = [...document.querySelectorAll('#splash .photo img')];
    const ofNow = [...document.querySelectorAll('app-product-card img')];
    return ofNow.some(isThere) || (ofLastVisit.length > 0 && ofLastVisit.every(isThere));
  };
  const look = () => {
    if (!document.getElementById('splash')) seen.firstScreen ||= performance.now();
    if (!seen.firstProducts && areProductsThere()) seen.firstProducts = performance.now();
    if (!seen.firstScreen || !seen.firstProducts) requestAnimationFrame(look);
  };
  addEventListener('DOMContentLoaded', look);
`;

console.log('\nThe app on a phone of the middle class over 4G');
const shop = await BackendProcess.open();
const [first, next]: [AppStart[], AppStart[]] = [[], []];
for (let person = 0; person < 5; person++) {
  const browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true });
  await context.addInitScript(`localStorage['CapacitorStorage.appLang'] = '"en"'`); // or it would be asked for first
  first.push(await measureStart(context));
  next.push(await measureStart(context));
  await browser.close();
}
await shop.close();

const report = (what: string, ...figures: string[]) =>
  console.log(`  ${what.padEnd(30)}${figures.map(figure => figure.padStart(14)).join('')}`);
const compare = (what: string, figure: keyof AppStart, inWords: (value: number) => string) =>
  report(what, ...[first, next].map(starts => inWords(median(starts.map(start => start[figure])))));
report('', 'first visit', 'next visit');
compare('first content', 'firstContent', milliseconds);
compare('first products', 'firstProducts', milliseconds);
compare('first screen that hears taps', 'firstScreen', milliseconds);
compare('transferred', 'kilobytes', kilobytes => `${Math.round(kilobytes)} kB`);
compare('layout shift', 'layoutShift', shift => shift.toFixed(3));

async function measureStart(context: BrowserContext): Promise<AppStart> {
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', network);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slower });
  let bytes = 0;
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));

  await page.addInitScript(watchPaints);
  await page.goto(shop.address);
  await page.locator('#splash').waitFor({ state: 'detached' });
  await page.waitForTimeout(visit);
  const seen = await page.evaluate<Omit<AppStart, 'kilobytes'>>('appStart');
  await page.close();
  return { ...seen, kilobytes: bytes / 1000 };
}
