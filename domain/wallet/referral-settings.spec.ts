import { expect, it } from 'vitest';
import { friendReward, referrerReward, type ReferralSettings } from './referral-settings.ts';

const percent = (referrerCashbackPercent: number) =>
  ({ referrerCashbackType: 'percentage', referrerCashbackPercent }) as const;

it.each<[string, Partial<ReferralSettings>, friend: number, referrer: number]>([
  ['flat amounts', {}, 50, 75],
  ['a percentage of the order', percent(12.5), 50, 37.5],
  ['nothing while switched off', { active: false }, 0, 0],
  ['nothing for negative amounts', { friendCashback: -5, referrerCashback: -5 }, 0, 0],
  ['nothing for oversized amounts', { friendCashback: 1e15, referrerCashback: 10_001 }, 0, 0],
  ['the referrer nothing for more than 100%', percent(101), 50, 0],
])('pays %s', (_, fields, friend, referrer) => {
  const settings = { active: true, friendCashback: 50, referrerCashback: 75, cashbackCount: 1, ...fields };
  expect([friendReward(settings), referrerReward(settings, 300)]).toEqual([friend, referrer]);
});
