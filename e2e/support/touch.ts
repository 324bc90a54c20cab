import type { Locator } from 'playwright-core';

const STEPS = 12;

/** Drags a finger from the center of an element by the given distance in pixels, and lifts it. */
export async function dragFinger(
  element: Locator,
  { x = 0, y = 0 }: { x?: number; y?: number },
): Promise<void> {
  await element.click({ trial: true }); // waits until the element stands still and is not covered
  const page = element.page();
  const box = (await element.boundingBox())!;
  const session = await page.context().newCDPSession(page);
  for (let step = 0; step <= STEPS; step++) {
    const point = {
      x: box.x + box.width / 2 + (x * step) / STEPS,
      y: box.y + box.height / 2 + (y * step) / STEPS,
    };
    await session.send('Input.dispatchTouchEvent', {
      type: step ? 'touchMove' : 'touchStart',
      touchPoints: [point],
    });
    // Ionic's gestures handle one move per frame.
    await page.evaluate(
      'new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)))',
    );
  }
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await session.detach();
}
