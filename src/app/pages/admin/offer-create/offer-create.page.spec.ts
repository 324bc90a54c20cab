/*
 * Checks how the offer page behaves when a save is slow, fails or outlives the page. Each test
 * scripts the answer to offer:saveOffer, types a name, presses save and lets the answer finish at
 * a chosen moment. The outcome is read from the recorded messages, notifications and navigation,
 * and from the status text.
 */
import { ApiError } from '#domain/cloud/api-error';
import { openScreen } from '../../testing/open-screen.ts';
import OfferCreatePage from './offer-create.page.ts';

it('saves a new offer completely again after an edit during the first save', async () => {
  const screen = await openScreen(OfferCreatePage);
  let finish!: () => void;
  // Holds the first save open until finish() is called, so that the next edit falls inside it.
  screen.answer('offer:saveOffer', () => new Promise<void>(resolve => (finish = resolve)));
  await screen.type('input', 'Rainy days');
  await screen.press('.save');
  await screen.type('input', 'Rainy weeks');
  finish();
  await screen.settled();
  await screen.press('.save');

  const saves = screen.published.mock.calls.filter(([topic]) => topic === 'offer:saveOffer');
  const [first, second] = saves.map(([, offer]) => offer as { id: string });
  // Besides the same id, the second save must carry the untouched description and sortedAt, so
  // sending the edited name alone would fail here.
  expect(second).toMatchObject({ id: first!.id, name: 'Rainy weeks', description: '' });
  expect(second).toHaveProperty('sortedAt');
});

it('waits for a save on a slow connection, and reports the next one by its own outcome', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const screen = await openScreen(OfferCreatePage);
  const error = () => screen.find('[role=status]').textContent.trim();
  // Taken from the front, one per save. The first save leaves [30_000] behind and succeeds; the
  // second leaves an empty list and throws.
  const durations = [78_000, 30_000];
  screen.answer('offer:saveOffer', async () => {
    await new Promise(resolve => setTimeout(resolve, durations.shift()));
    if (!durations.length) throw new ApiError('unavailable');
    await screen.emit('offer:saveOfferSuccess');
  });

  await screen.type('input', 'Rainy days');
  await screen.press('.save');
  await vi.advanceTimersByTimeAsync(61_000);
  expect(error()).toBe('');
  // Pressed while the first save is still running. A second message here would use up the 30
  // seconds, and the first save would then find the list empty and throw instead of succeeding.
  await screen.press('.save');
  // 61 + 20 = 81 seconds, just past the 78 that the first save takes.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(screen.notified.mock.calls).toEqual([['OFFER_CREATE.offer_data_saved']]);

  await screen.type('input', 'Rainy weeks');
  await screen.press('.save');
  await vi.advanceTimersByTimeAsync(31_000);
  expect(error()).toBe('SHARED.some_issue_msg');
  expect(screen.notified).toHaveBeenCalledTimes(1);
});

it.each([
  ['a success', true],
  ['a failure', false],
])('leaves the user alone when %s arrives after the page was closed', async (_, isStored) => {
  const screen = await openScreen(OfferCreatePage);
  let finish!: () => void;
  screen.answer('offer:saveOffer', async () => {
    await new Promise<void>(resolve => (finish = resolve));
    if (!isStored) throw new ApiError('unavailable');
  });
  await screen.type('input', 'Rainy days');
  await screen.press('.save');
  // Closing before finish() makes the outcome arrive when the page is already gone.
  screen.close();
  finish();
  await screen.settled();
  expect(screen.navigateBack).not.toHaveBeenCalled();
});
