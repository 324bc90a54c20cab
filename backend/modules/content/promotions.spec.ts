import { beforeEach, describe, expect, it } from 'vitest';
import { createLink } from '#domain/links/link-kind';
import { BEST_SELLERS_PATH } from '#domain/promo/best-seller';
import type { AnyPath } from '#domain/cloud/document-types';
import { productWith } from '#testing/product';
import type { Caller } from '#backend/engine/access/caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { triggers } from '#backend/registry/triggers';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { contentUploadRules } from './content.uploads.ts';

const store = await openTestStore(triggers);
const admin = asCaller(store, callers.admin);
const sortedAt = new Date(1000);
const link = createLink('product', { id: 'p0', name: 'Tea' });
const image = (name: string) => ({ url: `/files/${name}.jpg`, mob: `/files/${name}-mob.jpg` });
const slot = 'features/banners/images/image1';
const bestSeller = (index: number) => `${BEST_SELLERS_PATH}/p${index}`;

const stored: Record<string, object> = {
  'offers/o1': { name: 'Tea time', images: [image('a'), image('b')], link: { link }, sortedAt },
  'offers/full': { name: 'Full', images: Array.from({ length: 12 }, (_, n) => image(`${n}`)), sortedAt },
  'popups/launch': { active: true, banner: image('a'), link },
  'videos/promo': { active: true, videoId: 'v', thumbnail: image('a') },
  [slot]: { active: true, org: image('a').url, link },
};

await store.transaction(async tx => {
  for (let index = 0; index < 14; index++)
    await tx.set(`products/p${index}`, productWith({ prodName: `Tea ${index}`, purchasePrice: 40 }));
});
beforeEach(() =>
  store.transaction(async tx => {
    for (const [path, data] of Object.entries(stored)) await tx.set(path as AnyPath, data);
    for (const { id } of await tx.list(BEST_SELLERS_PATH)) await tx.delete(`${BEST_SELLERS_PATH}/${id}`);
  }),
);

const everyone: Record<string, Caller> = {
  ...callers,
  offerManager: managerOf('offer-settings'),
  otherManager: managerOf('all-brands', 'admin-products'),
};

/** The names of the callers for whom the attempt succeeds. */
async function whoMay(attempt: (caller: Caller) => Promise<unknown>): Promise<string[]> {
  const allowed: string[] = [];
  for (const [name, caller] of Object.entries(everyone))
    if ((await attempt(caller).catch(() => false)) !== false) allowed.push(name);
  return allowed;
}

it.each<[string, object, string[]]>([
  ['offers/new', { name: 'New' }, ['admin', 'offerManager']],
  ['popups/launch', { active: false }, ['admin']],
  ['videos/promo', { active: false }, ['admin']],
  ['features/banners', { isActive: false }, ['admin']],
  ['features/banners/images/image10', { active: false, link }, ['admin']],
  ['features/bestsellers', { isActive: false }, ['admin']],
  [bestSeller(0), { data: {} }, ['admin']],
])('checks who may write and delete %s', async (path, fields, expected) => {
  const isListed = /^offers|products/.test(path);
  const write = async (caller: Caller) => {
    await store.transaction(tx => tx.delete(path));
    await asCaller(store, caller).set(path, isListed ? { ...fields, sortedAt } : fields);
  };
  expect(await whoMay(write)).toEqual(expected);

  const remove = async (caller: Caller) => {
    await write(callers.admin);
    await asCaller(store, caller).delete(path);
  };
  expect(await whoMay(remove)).toEqual(isListed || path.includes('images') ? expected : []);
});

it.each<[string, string[]]>([
  ['offers/o1/images/1.png', ['admin', 'offerManager']],
  ['offers/missing/images/1.png', []],
  ['offers/full/images/1.png', []],
  ['banners/images/image10/image10.png', ['admin']],
  ['banners/images/image11/image11.png', []],
])('checks who may upload to %s', async (path, expected) => {
  const rule = contentUploadRules.find(each => each.matchPath(path))!;
  expect(await whoMay(async caller => rule.allow(caller, rule.matchPath(path)!, store))).toEqual(expected);
});

it.each<[string, string, object]>([
  ['an offer without a name', 'offers/o1', { name: '' }],
  ['an offer without a position', 'offers/new2', { name: 'New' }],
  ['an oversized description', 'offers/o1', { description: 'x'.repeat(100_001) }],
  ['images that are not a list', 'offers/o1', { images: 'x' }],
  ['an unknown field', 'offers/o1', { price: 1 }],
  ['a link that is not nested', 'offers/o1', { link }],
  ['a link without a type', 'popups/launch', { link: { type: 5 } }],
  ['a link with malformed ids', slot, { link: { ids: [{}] } }],
  ['an oversized link', slot, { link: { serviceData: { text: 'x'.repeat(150_000) } } }],
  ['an eleventh slot', 'features/banners/images/image11', { active: false }],
  ['a best seller that is not a product', `${BEST_SELLERS_PATH}/missing`, { data: {}, sortedAt }],
  ['a best seller without a position', bestSeller(0), { data: {} }],
])('rejects %s', async (_, path, fields) => {
  await expect(admin.merge(path, fields)).rejects.toMatchObject({ code: 'denied' });
});

it('lets an offer keep and reorder its stored images, but not gain one', async () => {
  await admin.update('offers/o1', { images: ['b', 'foreign', 'a'].map(name => ({ url: image(name).url })) });
  expect(await store.read('offers/o1')).toMatchObject({
    images: [image('b'), image('a')],
    link: { link },
  });
});

it('keeps the photo that a colleague has added to an offer since it was loaded', async () => {
  const offer = 'offers/o1';
  const loadedImages = ['a', 'b'].map(name => image(name).url);
  await store.transaction(tx => tx.update(offer, { images: ['a', 'b', 'c'].map(image) }));
  await admin.update(offer, { images: [image('b')], loadedImages });
  expect((await store.read(offer))!.images).toEqual([image('b'), image('c')]);
});

describe.each([
  ['popups/launch', 'banner', image('foreign'), { url: '', mob: '/files/foreign.jpg' }, { url: '' }],
  ['videos/promo', 'thumbnail', image('foreign'), {}, { url: '' }],
  [slot, 'org', '/files/foreign.jpg', '', ''],
])('the image of %s', (path, field, foreign, cleared, empty) => {
  const save = async (value: unknown) => {
    await admin.set(path, { ...stored[path], active: false, [field]: value });
    return (await store.read(path))![field];
  };

  it('stays unless a save clears it', async () => {
    const before = (stored[path] as Record<string, unknown>)[field];
    expect([await save(undefined), await save(foreign), await save(cleared)]).toEqual([
      before,
      before,
      empty,
    ]);
  });
});

describe('best sellers', () => {
  const add = (index: number) => admin.set(bestSeller(index), { data: { prodName: 'Forged' }, sortedAt });

  it('stay at ten when more are added at the same time', async () => {
    const results = await Promise.allSettled(Array.from({ length: 14 }, (_, index) => add(index)));
    const rejected = results.filter(result => result.status === 'rejected');
    expect(rejected).toMatchObject(Array(4).fill({ reason: { code: 'conflict' } }));
    const entries = await store.list(BEST_SELLERS_PATH);
    expect(entries).toHaveLength(10);

    // A full list can still be reordered, and has room again after a deletion.
    await admin.update(`${BEST_SELLERS_PATH}/${entries[0]!.id}`, { sortedAt: new Date() });
    await admin.delete(`${BEST_SELLERS_PATH}/${entries[1]!.id}`);
    await add(results.findIndex(({ status }) => status === 'rejected'));
  });

  it('copy the stored product, without its purchase price', async () => {
    await add(3);
    const { data } = (await store.read(bestSeller(3)))!;
    expect(data).toMatchObject({ prodName: 'Tea 3' });
    expect(data).not.toHaveProperty('purchasePrice');
  });
});
