import { presentOverlay } from './present-overlay.ts';

it('hears no second tap until the screen is covered, and every tap after that', async () => {
  const save = document.createElement('button');
  document.body.append(save);
  const saved = vi.fn();
  save.addEventListener('click', saved);
  let covered = () => {};
  const indicator = { present: () => new Promise<void>(done => (covered = done)) };
  save.addEventListener('click', () => void presentOverlay(indicator), { once: true });

  save.click();
  await Promise.resolve();
  save.click();
  expect(saved).toHaveBeenCalledTimes(1);
  covered();
  await new Promise(resolve => setTimeout(resolve));
  save.click();
  expect(saved).toHaveBeenCalledTimes(2);
  save.remove();
});
