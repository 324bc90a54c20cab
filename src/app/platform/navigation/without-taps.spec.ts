import { withoutTaps } from './without-taps.ts';

it('hears no second tap until the screen is covered, and every tap after that', async () => {
  const save = document.createElement('button');
  document.body.append(save);
  const saved = vi.fn();
  save.addEventListener('click', saved);
  save.addEventListener('click', () => void covering(), { once: true });
  let covered = () => {};
  const covering = () => withoutTaps(() => new Promise(done => (covered = done)));

  save.click();
  save.click();
  expect(saved).toHaveBeenCalledTimes(1);
  covered();
  await new Promise(resolve => setTimeout(resolve));
  save.click();
  expect(saved).toHaveBeenCalledTimes(2);
  save.remove();
});
