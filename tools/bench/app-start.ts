import { setTimeout as delay } from 'node:timers/promises';
import { chromium, type CDPSession } from 'playwright-core';
import { BackendProcess } from '../../testing/backend-process.ts';
import { signIn } from '../../e2e/support/actions.ts';
import { DevToolsPage } from './devtools-page.ts';
import { median, milliseconds } from './timing.ts';

interface AppStart {
  /** Milliseconds until the first contentful paint. */
  firstContent: number;
  /** Milliseconds until products are visible, with their images. */
  firstProducts: number;
  /** Milliseconds until the first screen is interactive. */
  firstScreen: number;
  /** Cumulative layout shift; up to 0.1 is good. */
  layoutShift: number;
  /** Transferred until the end of the visit. */
  kilobytes: number;
}

/** A mid-range phone: a quarter of this machine's CPU speed, on an ordinary 4G network. */
const CPU_SLOWDOWN = 4;
const network = { offline: false, latency: 70, downloadThroughput: 9e6 / 8, uploadThroughput: 3e6 / 8 };

const viewport = { width: 390, height: 844 };

/** Skips the language page. */
const chooseLanguage = `localStorage['CapacitorStorage.appLang'] = '"en"';`;

/** How long each visit lasts. */
const VISIT_MS = 7000;

/** Runs in the page before any app code. */
const watchPaints = `
  const metrics = (globalThis.appStart = { firstContent: 0, firstProducts: 0, firstScreen: 0, layoutShift: 0 });
  const watch = (type, record) =>
    new PerformanceObserver(list => list.getEntries().forEach(record)).observe({ type, buffered: true });
  watch('paint', paint => { if (paint.name === 'first-contentful-paint') metrics.firstContent = paint.startTime; });
  watch('layout-shift', shift => { if (!shift.hadRecentInput) metrics.layoutShift += shift.value; });

  const isVisible = image => {
    const { top, height } = image.getBoundingClientRect();
    return height > 0 && top < innerHeight && image.complete && !image.src.startsWith('data:');
  };
  const areProductsVisible = () => {
    const snapshotImages = [...document.querySelectorAll('#splash .snapshot img')];
    const cardImages = [...document.querySelectorAll('app-product-card img')];
    return cardImages.some(isVisible) || (snapshotImages.length > 0 && snapshotImages.every(isVisible));
  };
  // Runs from the first frame: "DOMContentLoaded" comes after the bundle's evaluation, long after the snapshot.
  let hasSplash = false;
  const poll = () => {
    const splash = document.getElementById('splash');
    hasSplash ||= !!splash;
    if (hasSplash && !splash) metrics.firstScreen ||= performance.now();
    // The timer runs after the frame with the products has been painted.
    if (!metrics.firstProducts && areProductsVisible()) setTimeout(() => (metrics.firstProducts ||= performance.now()));
    if (!metrics.firstScreen || !metrics.firstProducts) requestAnimationFrame(poll);
  };
  requestAnimationFrame(poll);
`;

/** Resolves with the milliseconds from the next tap until the frame that shows one more quantity control is painted. */
const watchTap = `void (globalThis.tapDuration = new Promise((resolve, reject) => {
  setTimeout(() => reject(new Error('The tap added nothing to the cart')), 10_000);
  const count = () => document.querySelectorAll('app-product-card app-quantity-stepper').length;
  const before = count();
  addEventListener('pointerup', ({ timeStamp }) => {
    const poll = () =>
      count() > before ? setTimeout(() => resolve(performance.now() - timeStamp)) : requestAnimationFrame(poll);
    requestAnimationFrame(poll);
  }, { capture: true, once: true });
}))`;

console.log('\nApp start on a mid-range phone over 4G');
const backend = await BackendProcess.open();
const [first, next]: [AppStart[], AppStart[]] = [[], []];
for (let run = 0; run < 5; run++) {
  const browser = await launch();
  const devtools = await browser.newBrowserCDPSession();
  const { browserContextId } = await devtools.send('Target.createBrowserContext');
  first.push(await measureStart(devtools, browserContextId));
  next.push(await measureStart(devtools, browserContextId));
  await browser.close();
}
const taps = await measureTaps();
await backend.close();

const report = (label: string, ...columns: string[]) =>
  console.log(`  ${label.padEnd(30)}${columns.map(metric => metric.padStart(14)).join('')}`);
const compare = (label: string, metric: keyof AppStart, format: (value: number) => string) =>
  report(label, ...[first, next].map(starts => format(median(starts.map(start => start[metric])))));
report('', 'first visit', 'next visit');
compare('first content', 'firstContent', milliseconds);
compare('first products', 'firstProducts', milliseconds);
compare('first interactive screen', 'firstScreen', milliseconds);
compare('transferred', 'kilobytes', kilobytes => `${Math.round(kilobytes)} kB`);
compare('layout shift', 'layoutShift', shift => shift.toFixed(3));
report('', 'median', 'slowest');
report('a tap on "Add to cart"', milliseconds(median(taps)), milliseconds(Math.max(...taps)));

async function measureTaps(): Promise<number[]> {
  const browser = await launch();
  const context = await browser.newContext({ viewport, isMobile: true });
  await context.addInitScript(chooseLanguage);
  const page = await context.newPage();
  await page.goto(backend.url);
  await signIn(page, backend, '1000000005');
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  const durations: number[] = [];
  for (const name of ['Farm milk', 'Croissant', 'Pineapple', 'Tender coconut', 'Kite']) {
    const button = page.locator('app-product-card', { hasText: name }).first().locator('button.action');
    await button.scrollIntoViewIfNeeded();
    await page.waitForTimeout(1000);
    await page.evaluate(watchTap);
    await button.click();
    durations.push(await page.evaluate<number>('tapDuration'));
  }
  await browser.close();
  return durations;
}

function launch() {
  return chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
}

async function measureStart(browser: CDPSession, browserContextId: string): Promise<AppStart> {
  const page = await DevToolsPage.open(browser, browserContextId);
  let bytes = 0;
  page.onEvent((method, params) => {
    if (method === 'Network.loadingFinished')
      bytes += (params as { encodedDataLength: number }).encodedDataLength;
  });
  await page.send('Network.enable');
  await page.send('Network.emulateNetworkConditions', network);
  await page.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  await page.send('Emulation.setDeviceMetricsOverride', { ...viewport, deviceScaleFactor: 1, mobile: true });
  await page.send('Page.enable');
  await page.send('Page.addScriptToEvaluateOnNewDocument', { source: chooseLanguage + watchPaints });

  await page.send('Page.navigate', { url: backend.url });
  await delay(VISIT_MS);
  const metrics = await page.evaluate<Omit<AppStart, 'kilobytes'>>('appStart');
  await page.close();
  return { ...metrics, kilobytes: bytes / 1000 };
}
