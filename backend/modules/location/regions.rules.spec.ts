import { expect, it } from 'vitest';
import { asCaller, callers } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const store = await openTestStore();
const path = 'features/multiRegion/regions' as const;
const region = { name: 'Old town', active: true, pincodes: [], createdAt: new Date() };
await store.transaction(tx => tx.set(`${path}/one`, region));

it.each([
  ['a new region with another name', 'three', { ...region, name: 'Harbour' }, undefined],
  ['a repeated save of a new region', 'three', { ...region, name: 'Harbour' }, undefined],
  ['a new region with the same name', 'four', { ...region, name: ' old TOWN' }, 'conflict'],
  ['the name of another region', 'three', { ...region, name: 'Old town' }, 'conflict'],
  ['new pincodes of a region', 'one', { ...region, pincodes: [1] }, undefined],
])('%s', async (_, id, data, code) => {
  const save = asCaller(store, callers.admin).set(`${path}/${id}`, data);
  await (code ? expect(save).rejects.toMatchObject({ code }) : save);
});
