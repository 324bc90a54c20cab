import { chromium, type BrowserContext } from 'playwright-core';
import { BackendProcess } from '../../testing/backend-process.ts';
import { signIn } from '../../e2e/support/actions.ts';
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

/** How long each visit lasts. Nothing runs in the page meanwhile, since Playwright's own scripts would slow it down. */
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
    return height > 0 && top < innerHeight && image.complete && !image.src.includes('preloader');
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
  const { browser, context } = await openPhone();
  first.push(await measureStart(context));
  next.push(await measureStart(context));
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
  const { browser, context } = await openPhone();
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

async function openPhone() {
  const browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true });
  await context.addInitScript(`localStorage['CapacitorStorage.appLang'] = '"en"'`); // skips the language page
  return { browser, context };
}

async function measureStart(context: BrowserContext): Promise<AppStart> {
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', network);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  let bytes = 0;
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));

  await page.addInitScript(watchPaints);
  await page.goto(backend.url);
  await page.waitForTimeout(VISIT_MS);
  const metrics = await page.evaluate<Omit<AppStart, 'kilobytes'>>('appStart');
  await page.close();
  return { ...metrics, kilobytes: bytes / 1000 };
}
