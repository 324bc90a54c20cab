import { openScreen } from '../../testing/open-screen.ts';
import { ManageSlotsComponent } from './manage-slots.component.ts';

it('saves every slot of the day, and removes those that the schedule no longer has', async () => {
  const [morning, noon, evening] = ['09:00 AM', '12:00 PM', '06:00 PM'].map(start => ({ start, end: start }));
  const settings = { active: true, orderLimit: 5, orderCreated: 2 };
  const [scheduled, outdated] = [
    { ...morning!, ...settings },
    { ...noon!, ...settings },
  ];
  const date = new Date('2026-12-21T12:00+05:30');
  const screen = await openScreen(ManageSlotsComponent, {
    inputs: { dates: [date], schedule: [morning, evening] },
  });
  screen.answer('delivery-settings:getSlotsWithDate', () => ({ slots: [outdated, scheduled] }));
  screen.answer('delivery-settings:updateSlot', () => undefined);
  const select = screen.find<HTMLSelectElement>('select');
  select.value = 'Mon Dec 21 2026';
  select.dispatchEvent(new Event('change'));
  await screen.settled();
  const openSlots = () =>
    [...screen.page.querySelectorAll('.slot')].map(slot => slot.textContent.includes('open_without_limit'));
  expect(openSlots()).toEqual([false, true]);
  await screen.press('ion-button');
  expect(openSlots()).toEqual([false, false]);

  const closed = { ...evening!, active: false, orderLimit: 0, orderCreated: 0 };
  const unchanged = [scheduled, closed].map(slot => [slot, expect.objectContaining(slot)]);
  expect(screen.published).toHaveBeenLastCalledWith('delivery-settings:updateSlot', {
    date,
    edits: [...unchanged, [outdated, null]],
  });
});
