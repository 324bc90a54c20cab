import { beforeEach, describe, expect, it } from 'vitest';
import type { Product } from '#domain/product/product';
import { guest as nobody, type Caller } from '#backend/engine/access/caller';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const { guest, shopper: asha, neighbour: ravi, agent: dev, vendor: vera, admin: boss } = callers;
const products = managerOf('admin-products');
const dashboard = managerOf('dashboard');
const orders = managerOf('admin-orders');
const categories = managerOf('admin-categories');
const brands = managerOf('all-brands');

const noon = new Date('2026-12-26T12:00:00Z');
const pictures = ['1', '2'].map(imageId => ({
  imageId,
  url: `/${imageId}.jpg`,
  mob: `/m${imageId}`,
  thumb: `/t${imageId}`,
}));
const tea: Product = {
  prodName: 'Tea',
  nameToSearch: 'tea',
  prodDesc: '<p>Green</p>',
  prodPrice: 100,
  discountedPrice: 90,
  discount: 10,
  purchasePrice: 40,
  categories: ['drinks'],
  brands: [],
  status: true,
  vendorId: '',
  coverPic: pictures[0]!,
  images: pictures,
  createdAt: noon,
  sortedAt: noon,
  isPriceList: true,
  priceList: [{ weight: '500 g', price: 100, discountedPrice: 90, totalQuantity: '', purchasePrice: 40 }],
  deal: {
    isAllowed: true,
    discount: 5,
    start: { date: null, time: null },
    end: { date: null, time: null },
    specificUsers: {
      active: true,
      users: [
        { id: 'asha', discount: 30 },
        { id: 'ravi', discount: 20 },
      ],
    },
  },
};

const store = await openTestStore();
beforeEach(() =>
  store.transaction(async tx => {
    await tx.set('products/tea', tea);
    await tx.set('products/old', { ...tea, status: false });
    await tx.set('products/veras', { ...tea, vendorId: 'vera', status: false, approved: false });
    await tx.set('products/tea/options/red', { ...tea, ptype: 'child', parentId: 'tea' });
    await tx.delete('products/new');
    await tx.set('features/multiVendor/vendors/vera', { active: true });
    await tx.set('categories/drinks', { name: 'Drinks', image: pictures[0], sortedAt: noon });
    await tx.set('categories/drinks/subcategories/hot', { name: 'Hot', status: true, sortedAt: noon });
    await tx.set('categories/drinks/subcategories/cold', { name: 'Cold', status: false, sortedAt: noon });
    await tx.set('brands/assam', { name: 'Assam' });
    await tx.set('variants/types', { attributes: [] });
    await tx.set('variants/colors/options/red', { name: 'Red' });
  }),
);

const outcome = (work: Promise<unknown>) =>
  work.then(
    () => 'allowed',
    refused => refused.code,
  );

describe('what people see of a product', () => {
  it.each<[string, Caller, paid: boolean, deal: unknown]>([
    ['a guest', guest, false, [{ discount: 0 }]],
    ['a shopper', asha, false, [{ id: 'asha', discount: 30 }]],
    ['a vendor, of the shop', vera, false, [{ discount: 0 }]],
    ['a manager of orders', orders, false, [{ discount: 0 }]],
    ['a manager of products', products, true, tea.deal!.specificUsers!.users],
  ])('%s', async (_, who, paid, users) => {
    for (const path of ['products/tea', 'products/tea/options/red']) {
      const product = (await asCaller(store, who).read<Product>(path))!;
      expect('purchasePrice' in product).toBe(paid);
      expect('purchasePrice' in product.priceList![0]!).toBe(paid);
      expect(product.deal!.specificUsers!.users).toEqual(users);
    }
  });

  it.each<[string, Caller, query: object, found: string[]]>([
    ['a guest lists what is on offer', guest, {}, ['tea']],
    ['and finds no way around it', guest, { where: [['vendorId', '==', '']] }, ['tea']],
    ['nor by a range of ids', guest, { where: [['$id', '>', '']] }, ['tea']],
    [
      'a wishlist asks for all that it names',
      asha,
      { where: [['$id', 'in', ['old', 'tea']]] },
      ['old', 'tea'],
    ],
    ['a vendor lists the own ones', vera, { where: [['vendorId', '==', 'vera']] }, ['veras']],
    ['an administrator lists all', boss, {}, ['old', 'tea', 'veras']],
  ])('%s', async (_, who, query, found) =>
    expect((await asCaller(store, who).list('products', query)).map(({ id }) => id)).toEqual(found),
  );

  it('cannot be found out by asking for hidden values', async () =>
    expect(
      await outcome(asCaller(store, asha).list('products', { where: [['purchasePrice', '<', 50]] })),
    ).toBe('denied'));
});

const discounts = (dailyDiscount: number) => ({
  isAllowed: true,
  dailyDiscount,
  weeklyDiscount: null,
  monthlyDiscount: null,
});

describe('changes of a product', () => {
  it.each<[string, Caller, path: string, fields: Record<string, unknown>, expected: string]>([
    ['a shopper', asha, 'products/tea', { discountedPrice: 1 }, 'denied'],
    ['a vendor on the shop’s', vera, 'products/tea', { discountedPrice: 1 }, 'denied'],
    ['a vendor on the own', vera, 'products/veras', { discountedPrice: 80 }, 'allowed'],
    ['a vendor who puts it on offer unapproved', vera, 'products/veras', { status: true }, 'denied'],
    ['a vendor who is not active', { ...nobody, uid: 'vera' }, 'products/veras', { discount: 1 }, 'denied'],
    ['a manager of orders', orders, 'products/tea', { productQty: '5' }, 'denied'],
    ['a manager with the dashboard', dashboard, 'products/tea', { productQty: '5' }, 'allowed'],
    ['stock that is no text', boss, 'products/tea', { productQty: 5 }, 'denied'],
    ['a price below nothing', boss, 'products/tea', { discountedPrice: -5 }, 'denied'],
    ['subscribers who are paid for it', vera, 'products/veras', { subscription: discounts(500) }, 'denied'],
    ['a discount for subscribers', vera, 'products/veras', { subscription: discounts(50) }, 'allowed'],
    ['an option', products, 'products/tea/options/red', { prodName: 'Red tea' }, 'allowed'],
  ])('%s: %s', async (_, who, path, fields, expected) =>
    expect(await outcome(asCaller(store, who).update(path, fields))).toBe(expected),
  );

  it('leave alone what an editor only knows from before', async () => {
    const { id: _, ...stored } = (await store.read<Product>('products/veras'))!;
    const stale = { approved: true, rating: { avgRating: 5, totalRatings: 900 }, options: [], isCod: true };
    await asCaller(store, vera).update('products/veras', {
      ...stale,
      deal: { ...tea.deal, specificUsers: { active: true, users: [{ id: 'ravi', discount: 500 }] } },
      prodName: 'Green tea',
      vendorId: 'boss',
      sortedAt: new Date(),
      createdAt: new Date(),
    });
    expect(await store.read('products/veras')).toEqual({ ...stored, prodName: 'Green tea', id: 'veras' });
  });

  it.each<[string, fields: Partial<Product>, cover: unknown, images: unknown]>([
    ['another picture becomes the cover', { coverPic: { url: '/2.jpg' } }, pictures[1], pictures],
    ['a picture goes', { images: [pictures[1]!] }, pictures[0], [pictures[1]]],
    ['an address from elsewhere', { coverPic: { url: 'https://x.example/' } }, pictures[0], pictures],
    [
      'a picture from elsewhere',
      { images: [...pictures, { url: 'https://x.example/' }] },
      pictures[0],
      pictures,
    ],
  ])('keep the smaller copies when %s', async (_, fields, coverPic, images) => {
    await asCaller(store, boss).update('products/tea', fields);
    expect(await store.read('products/tea')).toMatchObject({ coverPic, images });
  });

  it.each([
    [undefined, false],
    [true, true],
  ])(
    'put a vendor’s new product on offer by what the shop agreed: %s',
    async (approveAllProducts, isOffered) => {
      await store.transaction(tx =>
        tx.set('features/multiVendor/vendors/vera', {
          active: true,
          ...(approveAllProducts && { approveAllProducts }),
        }),
      );
      const { images: _, ...product } = tea;
      await asCaller(store, vera).set('products/new', { ...product, vendorId: 'vera', approved: true });
      expect(await store.read('products/new')).toMatchObject({ approved: isOffered, status: isOffered });
    },
  );

  it.each<[string, Caller, vendorId: string, expected: string]>([
    ['a shopper', asha, 'asha', 'denied'],
    ['a vendor in another’s name', vera, 'ravi', 'denied'],
    ['a manager with the dashboard', dashboard, '', 'denied'],
    ['a manager of products', products, 'vera', 'allowed'],
  ])('new from %s', async (_, who, vendorId, expected) =>
    expect(await outcome(asCaller(store, who).set('products/new', { ...tea, vendorId }))).toBe(expected),
  );

  it.each<[string, Caller, path: string, expected: string]>([
    ['a manager with the dashboard', dashboard, 'products/tea', 'denied'],
    ['a vendor, of the shop', vera, 'products/tea', 'denied'],
    ['a vendor, of the own', vera, 'products/veras', 'allowed'],
    ['a manager of products', products, 'products/tea/options/red', 'allowed'],
  ])('deleted by %s', async (_, who, path, expected) =>
    expect(await outcome(asCaller(store, who).delete(path))).toBe(expected),
  );
});

it.each<[string, Caller, path: string, fields: Record<string, unknown>, expected: string]>([
  ['her own request', asha, 'products/old/notifications/asha', { createdAt: noon }, 'allowed'],
  ['one of an option', asha, 'products/tea/options/red/notifications/asha', { createdAt: noon }, 'allowed'],
  ['one for her neighbour', asha, 'products/old/notifications/ravi', { createdAt: noon }, 'denied'],
  ['one for nothing', asha, 'products/gone/notifications/asha', { createdAt: noon }, 'denied'],
  ['a look at a product', ravi, 'users/ravi/analytics/products/data/tea', { source: 'app' }, 'allowed'],
  ['a category without the grant', products, 'categories/drinks', { name: 'X' }, 'denied'],
  ['a category', categories, 'categories/drinks', { name: 'X', id: 'drinks' }, 'allowed'],
  ['a subcategory', categories, 'categories/drinks/subcategories/hot', { status: false }, 'allowed'],
  ['a brand without the grant', categories, 'brands/assam', { name: 'X' }, 'denied'],
  ['a brand', brands, 'brands/assam', { name: 'X' }, 'allowed'],
  ['a variant type', boss, 'variants/types', { attributes: [1] }, 'denied'],
  [
    'the record of a picture',
    vera,
    'media/images/products/1',
    { url: '', size: 1, productId: 'veras' },
    'allowed',
  ],
  ['one of the shop’s', vera, 'media/images/products/1', { url: '', size: 1, productId: 'tea' }, 'denied'],
])('somebody writes %s', async (_, who, path, fields, expected) =>
  expect(await outcome(asCaller(store, who).merge(path, fields))).toBe(expected),
);

it('has a category’s stored picture kept, or cleared', async () => {
  const as = asCaller(store, categories);
  await as.update('categories/drinks', { image: { url: '/1.jpg', size: 3 } });
  expect(await store.read('categories/drinks')).toMatchObject({ image: pictures[0] });
  await as.update('categories/drinks', { image: { url: null, size: null }, banner: [{ url: null }] });
  expect(await store.read('categories/drinks')).toMatchObject({ image: {}, banner: {} });
});

it.each<[string, Caller, found: string[]]>([
  ['a shopper', asha, ['hot']],
  ['a vendor', vera, ['cold', 'hot']],
])('lists to %s the subcategories %j', async (_, who, found) => {
  const listed = await asCaller(store, who).list('categories/drinks/subcategories');
  expect(listed.map(({ id }) => id)).toEqual(found);
});

it.each<[string, Caller, reads: string, deletes: string]>([
  ['an agent', dev, 'denied', 'denied'],
  ['a vendor', vera, 'allowed', 'denied'],
  ['a manager of products', products, 'allowed', 'allowed'],
])('lets %s read the colours: %s, and delete one: %s', async (_, who, reads, deletes) => {
  const as = asCaller(store, who);
  expect(await outcome(as.list('variants/colors/options'))).toBe(reads);
  expect(await outcome(as.delete('variants/colors/options/red'))).toBe(deletes);
});
