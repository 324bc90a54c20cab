import { chromium } from 'playwright-core';

interface AppStart {
  /** Milliseconds until something of the shop shows, its name at least. */
  firstContent: number;
  /** Milliseconds until the first screen can be used. */
  firstScreen: number;
  /** How far things jumped while it loaded; up to 0.1 nobody is disturbed. */
  layoutShift: number;
  /** Kilobytes over the network until everything is quiet. */
  transferred: number;
}

/** A phone of the middle class: a fourth of this machine's speed, on an ordinary 4G network. */
const slower = 4;
const network = { offline: false, latency: 70, downloadThroughput: 9e6 / 8, uploadThroughput: 3e6 / 8 };

/** Opens the app as somebody who has never been there. */
export async function measureAppStart(address: string): Promise<AppStart> {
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
    await page.waitForFunction('appStart.firstScreen');
    await page.waitForLoadState('networkidle');
    const seen = await page.evaluate<Omit<AppStart, 'transferred'>>('appStart');
    return { ...seen, transferred: bytes / 1000 };
  } finally {
    await browser.close();
  }
}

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
