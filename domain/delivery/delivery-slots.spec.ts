import { expect, it } from 'vitest';
import { mergeSlots } from './delivery-slots.ts';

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
