import { expect, it } from 'vitest';
import { managerPermissions } from '#domain/user/manager-permissions';
import type { Caller } from '#backend/engine/access/caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';

const store = await openTestStore();
const { admin, ...others } = callers;
const PATH = 'settings/referral';
const settings = { active: true, referrerCashback: 75, friendCashback: 50.5, cashbackCount: null };

it('keeps the cashback type when an administrator saves', async () => {
  const type = { referrerCashbackType: 'percentage', referrerCashbackPercent: 10 } as const;
  await store.transaction(tx => tx.set(PATH, type));
  await asCaller(store, admin).set(PATH, { ...settings, referrerCashbackPercent: 900 });
  expect(await asCaller(store, others.guest).read(PATH)).toMatchObject({ ...settings, ...type });
});

it.each<[string, Caller, object]>([
  ...Object.entries(others).map(([name, caller]): [string, Caller, object] => [
    `a write by ${name}`,
    caller,
    {},
  ]),
  ['a write by a manager', managerOf(...managerPermissions), {}],
  ['a negative cashback', admin, { friendCashback: -1 }],
  ['an oversized cashback', admin, { referrerCashback: 10_001 }],
  ['a cashback as text', admin, { referrerCashback: '75' }],
  ['a negative count', admin, { cashbackCount: -1 }],
  ['an unknown field', admin, { note: '' }],
])('rejects %s', (_, caller, fields) =>
  expect(asCaller(store, caller).set(PATH, { ...settings, ...fields })).rejects.toMatchObject({
    code: expect.stringMatching(/denied|signed-out/),
  }),
);
