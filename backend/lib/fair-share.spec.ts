import { expect, it } from 'vitest';
import { FairShare } from './fair-share.ts';

it('leaves something for a new account, however many others take all they can', () => {
  const share = new FairShare({ total: 400_000, maxPerAccount: 50_000 });
  const takeAll = (account: string) => {
    while (!share.exceedsShare(account)) share.add(account, 10);
    share.add(account, -10);
    return share.usedBy(account);
  };
  expect(takeAll('attacker 0')).toBe(50_000);
  for (let index = 1; index < 100; index++) takeAll(`attacker ${index}`);
  expect(takeAll('customer')).toBeGreaterThan(200);

  for (let index = 0; index < 50; index++) share.add(`attacker ${index}`, -share.usedBy(`attacker ${index}`));
  expect(takeAll('customer')).toBeGreaterThan(10_000);
  share.add('customer', 50_000);
  expect(share.excessOf('customer')).toBe(share.usedBy('customer') - 50_000);
});
