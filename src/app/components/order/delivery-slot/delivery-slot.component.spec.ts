import { openScreen } from '#app/pages/testing/open-screen';
import { DeliverySlotComponent } from './delivery-slot.component.ts';

it('still marks the chosen day and time when the times of the shop have been read again', async () => {
  const day = new Date('2030-01-07T06:30:00Z');
  const readSlots = () => [
    { start: '09:00 AM', end: '12:00 PM' },
    { start: '04:00 PM', end: '07:00 PM' },
  ];
  const time = { day: new Date(day), slot: readSlots()[1] };
  const { page } = await openScreen(DeliverySlotComponent, {
    inputs: { dates: { days: [day] }, slots: readSlots(), time },
  });
  expect(Array.from(page.querySelectorAll('ion-segment'), ({ value }) => value)).toEqual([0, 1]);
});
