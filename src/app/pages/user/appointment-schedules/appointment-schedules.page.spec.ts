import { RequestFailure } from '#app/bus/bus';
import { openScreen } from '#app/pages/testing/open-screen';
import { AppointmentService } from '#app/services/appointment/appointment.service';
import AppointmentSchedulesPage from './appointment-schedules.page.ts';

const morning = { start: '10:00 AM', end: '11:00 AM', slotLimit: 1 };
const schedules = [
  { day: 'Monday', active: true, schedule: [morning] },
  { day: 'Tuesday', active: true, schedule: [{ ...morning }] },
  { day: 'Wednesday', active: true, schedule: [{ ...morning, slotLimit: 0 }] },
];

beforeEach(() => void vi.setSystemTime('2026-12-28T03:00:00Z'));

async function open(maxDays: number) {
  const bookAppointment = vi
    .fn<AppointmentService['bookAppointment']>()
    .mockResolvedValue(new RequestFailure(new Error()));
  const findFullTimes = vi.fn<AppointmentService['findFullTimes']>().mockResolvedValue([]);
  const screen = await openScreen(AppointmentSchedulesPage, {
    inputs: { item: { id: 'haircut', name: 'Haircut', price: 250 }, maxDays, schedules },
    providers: [{ provide: AppointmentService, useValue: { bookAppointment, findFullTimes } }],
  });
  const choose = (selector: string, value: unknown) => {
    screen.find(selector).dispatchEvent(new CustomEvent('ionChange', { detail: { value } }));
    return screen.settled();
  };
  const canBook = () => !screen.find<HTMLIonButtonElement>('ion-footer ion-button').disabled;
  return { ...screen, bookAppointment, canBook, choose, findFullTimes };
}

it('offers no button without a bookable day', async () => {
  const { page, find } = await open(0);
  expect(page.textContent).toContain('APPOINTMENT_SCHEDULE.no_slots');
  expect(find('ion-footer')).toBeNull();
});

it('keeps the chosen slot only for a day on which it is open', async () => {
  const { canBook, choose } = await open(3);
  expect(canBook()).toBe(false);
  await choose('ion-radio-group', morning);
  await choose('ion-segment', 1);
  expect(canBook()).toBe(true);
  await choose('ion-segment', 2);
  expect(canBook()).toBe(false);
});

it('starts on the next day once today’s slots have begun', async () => {
  vi.setSystemTime('2026-12-28T04:30:00Z');
  const { canBook, choose, page } = await open(3);
  await choose('ion-radio-group', morning);
  expect(canBook()).toBe(true);
  await choose('ion-segment', 0);
  expect(canBook()).toBe(false);
  expect(page.textContent).toContain('SHARED.not_available');
});

it('repeats the request id after a failure, until the choice changes', async () => {
  const { bookAppointment, choose, notified, press } = await open(3);
  await choose('ion-radio-group', morning);
  await press('ion-footer ion-button');
  await press('ion-footer ion-button');
  await choose('ion-segment', 1);
  await press('ion-footer ion-button');
  const [first, retry, other] = bookAppointment.mock.calls.map(([request]) => request);
  expect(notified).toHaveBeenCalledWith('some_issue_msg');
  expect(retry).toEqual(first);
  expect(other!.schedule.date).toBe('29-12-2026');
  expect(other!.requestId).not.toBe(first!.requestId);
});

it('marks the times that others have taken, also while the dialog is open, on their day only', async () => {
  const { bookAppointment, canBook, choose, find, findFullTimes, press, settled } = await open(3);
  const isFull = () => find('ion-item').textContent.includes('APPOINTMENT_SCHEDULE.slot_full');
  await choose('ion-radio-group', morning);
  expect([isFull(), canBook()]).toEqual([false, true]);
  findFullTimes.mockImplementation(async (_, date) => (date === '28-12-2026' ? [morning] : []));
  bookAppointment.mockResolvedValueOnce('not_available');
  await press('ion-footer ion-button');
  await settled();
  expect([isFull(), canBook()]).toEqual([true, false]);
  await choose('ion-segment', 1);
  expect([isFull(), canBook()]).toEqual([false, true]);
});

it('shows a price that has changed, and books at it only after another tap', async () => {
  const { bookAppointment, choose, page, press } = await open(3);
  bookAppointment.mockResolvedValueOnce({ price: 300 });
  await choose('ion-radio-group', morning);
  await press('ion-footer ion-button');
  expect(page.querySelector('.summary')!.textContent).toContain('300');
  expect(bookAppointment).toHaveBeenCalledTimes(1);
  await press('ion-footer ion-button');
  expect(bookAppointment.mock.lastCall![0].item.price).toBe(300);
});
