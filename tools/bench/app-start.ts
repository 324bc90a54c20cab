import { chromium } from 'playwright-core';
import { Shop } from '../../testing/shop.ts';
import { median, milliseconds } from './timing.ts';

/** Of somebody who has never been there. */
interface AppStart {
  /** Milliseconds until something of the shop shows, its name at least. */
  firstContent: number;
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

/** Runs in the page, before anything of the app does. */
const watchPaints = `
  const seen = (globalThis.appStart = { firstContent: 0, firstScreen: 0, layoutShift: 0 });
  const watch = (type, note) =>
    new PerformanceObserver(list => list.getEntries().forEach(note)).observe({ type, buffered: true });
  watch('paint', paint => { if (paint.name === 'first-contentful-paint') seen.firstContent = paint.startTime; });
  watch('layout-shift', shift => { if (!shift.hadRecentInput) seen.layoutShift += shift.value; });
  addEventListener('DOMContentLoaded', () => {
    const splash = document.getElementById('splash');
    const look = () => splash.isConnected ? requestAnimationFrame(look) : (seen.firstScreen = performance.now());
    look();
  });
`;

console.log("\nThe app's first start, on a phone of the middle class over 4G");
const shop = await Shop.open();
const starts: AppStart[] = [];
for (let time = 0; time < 5; time++) starts.push(await measureStart(shop.address));
await shop.close();

const middle = (figure: keyof AppStart) => median(starts.map(start => start[figure]));
const report = (what: string, figure: string) => console.log(`  ${what.padEnd(52)} ${figure}`);
report('first content', milliseconds(middle('firstContent')));
report('first screen', milliseconds(middle('firstScreen')));
report('transferred', `${Math.round(middle('kilobytes'))} kB`);
report('layout shift', middle('layoutShift').toFixed(3));

async function measureStart(address: string): Promise<AppStart> {
  const browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  try {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true });
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    await devtools.send('Network.enable');
    await devtools.send('Network.emulateNetworkConditions', network);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slower });
    let bytes = 0;
    devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));

    await page.addInitScript(watchPaints);
    await page.goto(address);
    await page.locator('#splash').waitFor({ state: 'detached' });
    await page.waitForLoadState('networkidle');
    const seen = await page.evaluate<Omit<AppStart, 'kilobytes'>>('appStart');
    return { ...seen, kilobytes: bytes / 1000 };
  } finally {
    await browser.close();
  }
}
