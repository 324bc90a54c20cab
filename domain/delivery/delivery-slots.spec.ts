import { expect, it } from 'vitest';
import type { ManagedSlot } from './delivery-settings.ts';
import { isSlotOpen, mergeSlots, slotsDocumentId, withOpenDays } from './delivery-slots.ts';

it('keeps the stored slots that are still scheduled, and appends new ones as closed', () => {
  const [morning, noon, evening] = ['09:00 AM', '12:00 PM', '06:00 PM'].map(start => ({
    start,
    end: '09:00 PM',
  }));
  const open = { active: true, orderLimit: 5, orderCreated: 2 };
  expect(
    mergeSlots(
      [
        { ...noon!, ...open },
        { ...evening!, ...open },
      ],
      [morning!, evening!],
    ),
  ).toEqual([
    { ...evening, ...open },
    { ...morning, active: false, orderLimit: 0, orderCreated: 0 },
  ]);
});

const [today, tomorrow] = [new Date('2026-12-21T00:00Z'), new Date('2026-12-22T00:00Z')];
const [morning, evening] = [
  { start: '09:00 AM', end: '12:00 PM' },
  { start: '06:00 PM', end: '09:00 PM' },
];
const listed = (slot: object, active: boolean, orderCreated = 0) =>
  ({ ...slot, active, orderLimit: 5, orderCreated }) as ManagedSlot;

it.each<[string, slots: ManagedSlot[], isEveningOpen: boolean, isOffered: boolean]>([
  ['nobody has changed', [], true, true],
  ['staff have closed', [listed(morning, false)], false, false],
  ['has a full time and a new one', [listed(morning, true, 5)], true, true],
  ['is full', [listed(morning, true, 5), listed(evening, true, 5)], false, false],
  ['has one free place', [listed(morning, false), listed(evening, true, 4)], true, true],
])('offers a day only if a time can be chosen on it: one that %s', (_, slots, isEveningOpen, isOffered) => {
  const managed = [{ id: slotsDocumentId(today, 'UTC'), slots }];
  const dates = { days: [today, tomorrow], firstHour: 8 };
  expect(isSlotOpen(evening, today, dates, managed, 'UTC')).toBe(isEveningOpen);
  expect(withOpenDays(dates, [morning, evening], managed, 'UTC')).toEqual(
    isOffered ? dates : { days: [tomorrow], firstHour: 0 },
  );
});
