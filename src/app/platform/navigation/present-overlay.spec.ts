import { presentOverlay } from './present-overlay.ts';

it('blocks taps until the overlay is presented, and none after that', async () => {
  const save = document.createElement('button');
  document.body.append(save);
  const saved = vi.fn();
  save.addEventListener('click', saved);
  let finishPresenting = () => {};
  const indicator = { present: () => new Promise<void>(resolve => (finishPresenting = resolve)) };
  save.addEventListener('click', () => void presentOverlay(indicator), { once: true });

  save.click();
  await Promise.resolve();
  save.click();
  expect(saved).toHaveBeenCalledTimes(1);
  finishPresenting();
  await new Promise(resolve => setTimeout(resolve));
  save.click();
  expect(saved).toHaveBeenCalledTimes(2);
  save.remove();
});
