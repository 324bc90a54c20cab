import { beforeEach, describe, expect, it } from 'vitest';
import type { PriceListEntry, Product } from '#domain/product/product';
import type { ProductChanges } from '#domain/product/product-changes';
import type { AnyPath } from '#domain/cloud/document-types';
import { guest as guestCaller, type Caller } from '#backend/engine/access/caller';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const { guest, shopper: asha, otherShopper: ravi, agent: dev, vendor: vera, admin } = callers;
const vendorRecord = { active: true, categories: ['drinks', 'hot'], brands: ['assam'] };
const productManager = managerOf('admin-products');
const dashboardManager = managerOf('dashboard');
const orderManager = managerOf('admin-orders');
const categoryManager = managerOf('admin-categories');
const brandManager = managerOf('all-brands');

type Filters = NonNullable<Product['filters']>;

const noon = new Date('2026-12-26T12:00:00Z');
const storedImages = ['1', '2'].map(imageId => ({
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
  coverPic: storedImages[0]!,
  images: storedImages,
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
    await tx.set('features/multiVendor/vendors/vera', vendorRecord);
    await tx.set('categories/drinks', { name: 'Drinks', image: storedImages[0], sortedAt: noon });
    await tx.set('categories/drinks/subcategories/hot', { name: 'Hot', status: true, sortedAt: noon });
    await tx.set('categories/drinks/subcategories/cold', { name: 'Cold', status: false, sortedAt: noon });
    await tx.set('brands/assam', { name: 'Assam' });
    await tx.set('variants/types', { attributes: [] });
    await tx.set('variants/colors/options/red', { name: 'Red' });
  }),
);

const outcome = (operation: Promise<unknown>) =>
  operation.then(
    () => 'allowed',
    error => error.code,
  );

describe('product visibility', () => {
  it.each<[string, Caller, seesCosts: boolean, deal: unknown]>([
    ['a guest', guest, false, [{ discount: 0 }]],
    ['a shopper', asha, false, [{ id: 'asha', discount: 30 }]],
    ['a vendor, for a product of the shop', vera, false, [{ discount: 0 }]],
    ['an order manager', orderManager, false, [{ discount: 0 }]],
    ['a product manager', productManager, true, tea.deal!.specificUsers!.users],
  ])('%s', async (_, caller, seesCosts, users) => {
    for (const path of ['products/tea', 'products/tea/options/red'] as const) {
      const product = (await asCaller(store, caller).read(path))!;
      expect('purchasePrice' in product).toBe(seesCosts);
      expect('purchasePrice' in product.priceList![0]!).toBe(seesCosts);
      expect(product.deal!.specificUsers!.users).toEqual(users);
    }
  });

  it.each<[string, Caller, query: object, found: string[]]>([
    ['a guest lists only active products', guest, {}, ['tea']],
    [
      'a filter on an empty vendorId does not reveal inactive products',
      guest,
      { where: [['vendorId', '==', '']] },
      ['tea'],
    ],
    ['a range of ids does not reveal inactive products', guest, { where: [['$id', '>', '']] }, ['tea']],
    [
      'a query by ids includes inactive products',
      asha,
      { where: [['$id', 'in', ['old', 'tea']]] },
      ['old', 'tea'],
    ],
    ['a vendor lists their own inactive products', vera, { where: [['vendorId', '==', 'vera']] }, ['veras']],
    ['an administrator lists all', admin, {}, ['old', 'tea', 'veras']],
  ])('%s', async (_, caller, query, found) =>
    expect((await asCaller(store, caller).list('products', query)).map(({ id }) => id)).toEqual(found),
  );

  it('denies filtering on hidden fields', async () =>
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

describe('product writes', () => {
  it.each<[string, Caller, path: string, fields: Record<string, unknown>, expected: string]>([
    ['a shopper', asha, 'products/tea', { discountedPrice: 1 }, 'denied'],
    ['a vendor edits a product of the shop', vera, 'products/tea', { discountedPrice: 1 }, 'denied'],
    ['a vendor edits their own product', vera, 'products/veras', { discountedPrice: 80 }, 'allowed'],
    ['a vendor activates an unapproved product', vera, 'products/veras', { status: true }, 'denied'],
    [
      'a vendor who is not active',
      { ...guestCaller, uid: 'vera' },
      'products/veras',
      { discount: 1 },
      'denied',
    ],
    ['an order manager', orderManager, 'products/tea', { productQty: '5' }, 'denied'],
    ['a dashboard manager', dashboardManager, 'products/tea', { productQty: '5' }, 'allowed'],
    ['stock that is not a string', admin, 'products/tea', { productQty: 5 }, 'denied'],
    ['a negative price', admin, 'products/tea', { discountedPrice: -5 }, 'denied'],
    [
      'a subscription discount above 100 percent',
      vera,
      'products/veras',
      { subscription: discounts(500) },
      'denied',
    ],
    ['a deal without a start', vera, 'products/veras', { deal: { ...tea.deal, start: null } }, 'denied'],
    [
      'a pack with a negative weight, which would lower the delivery charge',
      vera,
      'products/veras',
      { priceList: [{ ...tea.priceList![0], shippingWeight: -500 }] },
      'denied',
    ],
    [
      'a pack with a malformed list of edits',
      vera,
      'products/veras',
      { priceList: [{ ...tea.priceList![0], edit: { of: 5 } }] },
      'denied',
    ],
    [
      'a new pack with the name of another one',
      admin,
      'products/tea',
      { priceList: [tea.priceList![0], tea.priceList![0]] },
      'denied',
    ],
    ['a filter without a list of values', vera, 'products/veras', { filters: { size: 'M' } }, 'denied'],
    ['a valid filter', vera, 'products/veras', { filters: { size: ['M'] } }, 'allowed'],
    ['a valid subscription discount', vera, 'products/veras', { subscription: discounts(50) }, 'allowed'],
    ['an option', productManager, 'products/tea/options/red', { prodName: 'Red tea' }, 'allowed'],
    ['a deleted vendor', productManager, 'products/tea', { vendorId: 'gone' }, 'conflict'],
  ])('checks an update: %s', async (_, caller, path, fields, expected) =>
    expect(await outcome(asCaller(store, caller).update(path, fields))).toBe(expected),
  );

  it('lets a vendor switch a product that an administrator assigned to them off and on again', async () => {
    await asCaller(store, admin).update('products/tea', { vendorId: 'vera' });
    for (const status of [false, true]) await asCaller(store, vera).update('products/tea', { status });
    expect(await store.read('products/tea')).toMatchObject({ status: true });
  });

  it('keeps the vendor of an option', async () => {
    await asCaller(store, admin).update('products/tea/options/red', { vendorId: 'vera' });
    expect(await store.read('products/tea/options/red')).toMatchObject({ vendorId: '' });
  });

  it.each<[what: string, current: object[], submitted: object[], loaded: string[], stored: object[]]>([
    [
      'sales since the editor was opened',
      [{ weight: 'S', totalQuantity: '3' }],
      [{ weight: 'S', totalQuantity: '5', price: 70, edit: { of: 'S', fields: ['price'] } }],
      ['S'],
      [{ weight: 'S', totalQuantity: '3', price: 70 }],
    ],
    [
      'what others have edited, renamed, added and deleted',
      [{ weight: 'S', price: 70 }, { weight: 'Large', formerNames: ['L'] }, { weight: 'XL' }],
      [
        { weight: 'S', totalQuantity: '9', edit: { of: 'S', fields: ['totalQuantity'] } },
        { weight: 'M', edit: { of: 'M', fields: [] } },
        { weight: 'L', price: 80, edit: { of: 'L', fields: ['price'] } },
      ],
      ['S', 'M', 'L'],
      [
        { weight: 'S', price: 70, totalQuantity: '9' },
        { weight: 'Large', price: 80, formerNames: ['L'] },
        { weight: 'XL' },
      ],
    ],
    [
      'nothing of an entry that was deleted here',
      [{ weight: 'S' }, { weight: 'Large', formerNames: ['L'] }],
      [{ weight: 'S', edit: { of: 'S', fields: [] } }],
      ['S', 'L'],
      [{ weight: 'S' }],
    ],
    [
      'one entry when a save with a new name is repeated',
      [{ weight: 'Small', formerNames: ['S'] }],
      [{ weight: 'Small', edit: { of: 'S', fields: ['weight'] } }],
      ['S', 'Small'],
      [{ weight: 'Small', formerNames: ['S'] }],
    ],
  ])('keeps %s', async (_, current, submitted, loadedEntries, stored) => {
    const complete = (entries: object[]) =>
      entries.map(entry => ({ price: 90, discountedPrice: 60, totalQuantity: '5', ...entry }));
    await store.transaction(tx =>
      tx.update('products/tea', { isPriceList: true, priceList: complete(current) as PriceListEntry[] }),
    );
    const changes = { priceList: complete(submitted), loadedEntries };
    await asCaller(store, admin).update('products/tea', changes);
    const product = (await store.read('products/tea'))!;
    expect(product.priceList).toEqual(complete(stored));
    expect(product).not.toHaveProperty('loadedEntries');
  });

  it.each<[what: string, current: Filters, edited: Filters, loaded: Filters, stored: Filters]>([
    [
      'the filter values that others have added and removed',
      { color: ['red', 'blue'], size: ['s'] },
      { color: ['red', 'green', 'pink'] },
      { color: ['red', 'green'] },
      { color: ['red', 'blue', 'pink'], size: ['s'] },
    ],
    [
      'the new name of a filter',
      { colour: ['red'] },
      { color: ['red'], size: ['s'] },
      { color: ['red'] },
      { colour: ['red'], size: ['s'] },
    ],
    ['nothing of a filter that was removed here', { color: ['red'] }, {}, { color: ['red'] }, {}],
  ])('keeps %s', async (_, current, filters, loadedFilters, stored) => {
    await store.transaction(tx => tx.update('products/tea', { filters: current }));
    await asCaller(store, admin).update('products/tea', { filters, loadedFilters });
    const product = (await store.read('products/tea'))!;
    expect(product.filters).toEqual(stored);
    expect(product).not.toHaveProperty('loadedFilters');
  });

  it('derives the prices in lists from the entries of both editors', async () => {
    const entry = { weight: 'S', price: 90, discountedPrice: 60, totalQuantity: '5' };
    await store.transaction(tx =>
      tx.update('products/tea', {
        isPriceList: true,
        priceList: [entry, { ...entry, weight: 'Cheap', price: 10, discountedPrice: 5 }],
      }),
    );
    await asCaller(store, admin).update('products/tea', {
      priceList: [{ ...entry, price: 80, edit: { of: 'S', fields: ['price', 'discountedPrice'] } }],
      loadedEntries: ['S'],
      discountedPrice: 60,
    });
    expect(await store.read('products/tea')).toMatchObject({ discountedPrice: 5, discount: 50 });
  });

  it('lets price slabs, variant groups and appointment plans follow a renamed pack', async () => {
    const references = (name: string) => ({
      priceSlabs: { active: true, variantSlabs: { [name]: [{ qty: [2, 9], price: 1, mrp: 2 }], other: [] } },
      variantGroups: { active: true, groups: [{ name: 'Small', variants: [name, 'other'] }] },
      appointment: { schedules: { variant: [{ name, maxDays: 1, schedules: [] }] } },
    });
    await store.transaction(tx => tx.merge('products/tea', references('500 g') as object));
    const entry = { ...tea.priceList![0]!, weight: 'Half a kilo' };
    await asCaller(store, admin).update('products/tea', {
      priceList: [{ ...entry, edit: { of: '500 g', fields: ['weight'] } }],
    });
    const stored = (await store.read('products/tea'))!;
    expect(stored).toMatchObject(references('Half a kilo'));
    expect(stored.priceList).toEqual([{ ...entry, formerNames: ['500 g'] }]);
  });

  it.each<[string, Caller, expected: string]>([
    ['a guest', guest, 'denied'],
    ['a shopper', asha, 'denied'],
    ['a vendor who does not own the product', vera, 'denied'],
    ['a product manager', productManager, 'allowed'],
  ])('checks the retry of an image upload by %s', async (_, caller, expected) => {
    const [path, image] = ['media/images/products/retried', { url: '', size: 1, productId: 'tea' }];
    await store.transaction(tx => tx.set(path as AnyPath, { ...image, uploadedAt: noon }));
    expect(await outcome(asCaller(store, caller).set(path, { ...image, uploadedAt: new Date() }))).toBe(
      expected,
    );
  });

  it('ignores stale server-owned fields sent by the editor', async () => {
    const { id: _, ...stored } = (await store.read('products/veras'))!;
    const stale = { approved: true, rating: { avgRating: 5, totalRatings: 900 }, options: [], isCod: true };
    await asCaller(store, vera).update('products/veras', {
      ...stale,
      deal: { ...tea.deal, specificUsers: { active: true, users: [{ id: 'ravi', discount: 500 }] } },
      prodName: 'Green tea',
      vendorId: 'boss',
      sortedAt: new Date(),
      createdAt: new Date(),
    });
    expect(await store.read('products/veras')).toEqual({
      ...stored,
      prodName: 'Green tea',
      nameToSearch: 'green tea',
      id: 'veras',
    });
  });

  it.each<[string, fields: ProductChanges, cover: unknown, images: unknown]>([
    ['another image becomes the cover', { coverPic: { url: '/2.jpg' } }, storedImages[1], storedImages],
    ['an image is removed', { images: [storedImages[1]!] }, storedImages[0], [storedImages[1]]],
    [
      'all images are removed but the one that a colleague has added since',
      { images: [], loadedImages: ['/1.jpg'] },
      storedImages[0],
      [storedImages[1]],
    ],
    [
      'an image of an earlier attempt is removed',
      { images: [{ url: '/1.jpg' }], loadedImages: ['/1.jpg', '2'] },
      storedImages[0],
      [storedImages[0]],
    ],
    [
      'the cover is set to an external URL',
      { coverPic: { url: 'https://x.example/' } },
      storedImages[0],
      storedImages,
    ],
    [
      'an external image is added',
      { images: [...storedImages, { url: 'https://x.example/' }] },
      storedImages[0],
      storedImages,
    ],
  ])('keeps the resized versions when %s', async (_, fields, coverPic, images) => {
    await asCaller(store, admin).update('products/tea', { ...fields });
    expect(await store.read('products/tea')).toMatchObject({ coverPic, images });
  });

  it.each([
    [undefined, false],
    [true, true],
  ])(
    "activates a vendor's new product only with auto-approval (approveAllProducts: %s)",
    async (approveAllProducts, isActive) => {
      await store.transaction(tx =>
        tx.set('features/multiVendor/vendors/vera', {
          ...vendorRecord,
          ...(approveAllProducts && { approveAllProducts }),
        }),
      );
      const { images: _, ...product } = tea;
      await asCaller(store, vera).set('products/new', { ...product, vendorId: 'vera', approved: true });
      expect(await store.read('products/new')).toMatchObject({ approved: isActive, status: isActive });
    },
  );

  it("derives the fields by which lists sort a vendor's product", async () => {
    const claims = {
      sortedAt: new Date('2999-01-01'),
      discount: 99,
      discountedPrice: 1,
      nameToSearch: 'aaa',
    };
    const derived = { discount: 10, discountedPrice: 90, nameToSearch: 'tea' };
    await asCaller(store, vera).set('products/new', { ...tea, vendorId: 'vera', ...claims });
    const created = (await store.read('products/new'))!;
    expect(created).toMatchObject({ ...derived, sortedAt: created.createdAt });
    await asCaller(store, vera).update('products/new', claims);
    expect(await store.read('products/new')).toEqual(created);
  });

  it.each<Partial<Product>>([{ prodName: ' ' }, { prodDesc: '' }, { categories: [] }])(
    "denies a vendor's product with %o",
    async fields => {
      const vendor = asCaller(store, vera);
      expect(await outcome(vendor.set('products/new', { ...tea, vendorId: 'vera', ...fields }))).toBe(
        'denied',
      );
      expect(await outcome(vendor.update('products/veras', fields))).toBe('denied');
    },
  );

  const pack = tea.priceList![0]!;
  it.each<[string, fields: Partial<Product>, expected: string]>([
    ['a single price of 0', { isPriceList: false, prodPrice: 0 }, 'denied'],
    ['no single price', { isPriceList: false, prodPrice: null }, 'denied'],
    [
      'a single price beside a hidden pack for 0',
      { isPriceList: false, priceList: [{ ...pack, price: 0 }] },
      'allowed',
    ],
    ['a pack for 0', { priceList: [pack, { ...pack, weight: '1 kg', price: 0 }] }, 'denied'],
    ['no packs', { priceList: [] }, 'denied'],
    ['packs beside a hidden single price of 0', { prodPrice: 0 }, 'allowed'],
  ])('checks %s', async (_, fields, expected) => {
    for (const caller of [admin, vera]) {
      const user = asCaller(store, caller);
      expect(await outcome(user.set('products/new', { ...tea, vendorId: 'vera', ...fields }))).toBe(expected);
      expect(await outcome(user.update('products/veras', fields))).toBe(expected);
    }
  });

  it("lets staff edit a vendor's product that was created with malformed former names", async () => {
    const priceList = [{ ...pack, formerNames: 5 }] as unknown as PriceListEntry[];
    await asCaller(store, vera).set('products/new', { ...tea, vendorId: 'vera', priceList });
    await asCaller(store, admin).update('products/new', { status: true });
    expect(await store.read('products/new')).toMatchObject({ status: true, priceList: [pack] });
  });

  it('lets staff edit a product that was imported without a price', async () => {
    await store.transaction(tx => tx.update('products/tea', { isPriceList: false, prodPrice: 0 }));
    expect(await outcome(asCaller(store, admin).update('products/tea', { status: false }))).toBe('allowed');
  });

  it.each<[fields: Record<string, string[]>, expected: string]>([
    [{ categories: ['hot'], brands: ['assam'] }, 'allowed'],
    [{ categories: ['drinks', 'cold'] }, 'denied'],
    [{ brands: ['nilgiri'] }, 'denied'],
    [{ brands: ['drinks'] }, 'denied'],
  ])("limits a vendor to the categories and brands of the vendor's record: %o", async (fields, expected) => {
    const vendor = asCaller(store, vera);
    await store.transaction(tx => tx.update('products/tea/options/red', { vendorId: 'vera' }));
    expect(await outcome(vendor.set('products/new', { ...tea, vendorId: 'vera', ...fields }))).toBe(expected);
    for (const path of ['products/veras', 'products/tea/options/red'])
      expect(await outcome(vendor.update(path, fields))).toBe(expected);
  });

  it.each<[string, (image: string) => Partial<Product>]>([
    ['color', image => ({ color: { name: 'Red', code: '', image } })],
    ['barcode', image => ({ barcode: image })],
    ["pack's barcode", image => ({ priceList: [{ ...tea.priceList![0]!, barcode: image }] })],
    [
      "pack's image",
      image => ({ priceList: [{ ...tea.priceList![0]!, images: [{ url: '', thumb: image }] }] }),
    ],
  ])("accepts only an uploaded image as a %s of a vendor's product", async (_, withImage) => {
    const [uploaded, outside] = ['/files/products/veras/color/x/1.png', 'https://spy.example/1.png'];
    await store.transaction(tx => tx.set('productFiles/veras', { urls: [uploaded] }));
    const vendor = asCaller(store, vera);
    expect(await outcome(vendor.update('products/veras', withImage(outside)))).toBe('denied');
    expect(
      await outcome(vendor.set('products/new', { ...tea, vendorId: 'vera', ...withImage(outside) })),
    ).toBe('denied');
    expect(await outcome(vendor.update('products/veras', withImage(uploaded)))).toBe('allowed');
    // Staff can import images, which their vendor then keeps.
    await store.transaction(tx => tx.update('products/veras', withImage(outside)));
    expect(await outcome(vendor.update('products/veras', withImage(outside)))).toBe('allowed');
  });

  it.each([
    ['<p>Strong <b>tea</b></p>', '<p>Strong <b>tea</b></p>'],
    [
      '<p>Tea<img alt=">" src="https://spy.example/1.png"></p>',
      '<p>Tea" src="https://spy.example/1.png"></p>',
    ],
    ['<p>Tea<im<img>g src="1.png"></p>', ' p Tea img src="1.png"  /p '],
    [
      '<table BACKGROUND ="https://spy.example/1.png">Tea</table>',
      '<table "https://spy.example/1.png">Tea</table>',
    ],
    ['Tea<video src="https://spy.example/1.mp4"', 'Tea'],
  ])("removes what loads a file from a vendor's description: %s", async (prodDesc, expected) => {
    await asCaller(store, vera).update('products/veras', { prodDesc });
    expect(await store.read('products/veras')).toMatchObject({ prodDesc: expected });
  });

  it("keeps the images that staff have put into a vendor's description", async () => {
    const image = '<img loading="lazy" src="/files/1.png" style="width: 50%;">';
    const save = async (as: Caller, prodDesc: string) => {
      await asCaller(store, as).update('products/veras', { prodDesc });
      return (await store.read('products/veras'))?.prodDesc;
    };
    const text = '<p>Tea src="/files/2.png"</p>';
    // As it was copied from another page.
    await save(admin, text + image.replace('>', ' srcset="/files/1.png 2x">'));
    const added = '<img src="/files/2.png"><img src="/files/1.png" srcset="https://spy.example/1.png">';
    expect(await save(vera, `${text}<p>Strong</p>${image}${added}`)).toBe(`${text}<p>Strong</p>${image}`);
  });

  it('lets a vendor keep a category that an administrator assigned, but not add it again', async () => {
    await asCaller(store, admin).update('products/veras', { categories: ['cold'] });
    const file = (categories: string[]) =>
      outcome(asCaller(store, vera).update('products/veras', { categories }));
    expect(await file(['cold', 'hot'])).toBe('allowed');
    expect(await file(['hot'])).toBe('allowed');
    expect(await file(['cold', 'hot'])).toBe('denied');
  });

  it.each<[string, Caller, vendorId: string, expected: string]>([
    ['a shopper', asha, 'asha', 'denied'],
    ['a vendor, for another vendor', vera, 'ravi', 'denied'],
    ['a dashboard manager', dashboardManager, '', 'denied'],
    ['a product manager', productManager, 'vera', 'allowed'],
    ['a product manager, for a deleted vendor', productManager, 'gone', 'conflict'],
  ])('checks creation by %s', async (_, caller, vendorId, expected) =>
    expect(await outcome(asCaller(store, caller).set('products/new', { ...tea, vendorId }))).toBe(expected),
  );

  it.each<[string, Caller, path: string, expected: string]>([
    ['a dashboard manager', dashboardManager, 'products/tea', 'denied'],
    ['a vendor, for a product of the shop', vera, 'products/tea', 'denied'],
    ['a vendor, for their own product', vera, 'products/veras', 'allowed'],
    ['a product manager', productManager, 'products/tea/options/red', 'allowed'],
  ])('checks deletion by %s', async (_, caller, path, expected) =>
    expect(await outcome(asCaller(store, caller).delete(path))).toBe(expected),
  );
});

it('limits the back-in-stock requests of a customer, because each can send a message', async () => {
  const request = () => asCaller(store, ravi).set('products/tea/notifications/ravi', { createdAt: noon });
  for (let count = 0; count < 60; count++) await request();
  await expect(request()).rejects.toMatchObject({ code: 'too-many' });
});

it.each<[string, Caller, path: string, fields: Record<string, unknown>, expected: string]>([
  [
    'their own back-in-stock request',
    asha,
    'products/old/notifications/asha',
    { createdAt: noon },
    'allowed',
  ],
  [
    'a back-in-stock request for an option',
    asha,
    'products/tea/options/red/notifications/asha',
    { createdAt: noon },
    'allowed',
  ],
  [
    'a back-in-stock request for another user',
    asha,
    'products/old/notifications/ravi',
    { createdAt: noon },
    'denied',
  ],
  [
    'a back-in-stock request for a missing product',
    asha,
    'products/gone/notifications/asha',
    { createdAt: noon },
    'denied',
  ],
  ['a product view', ravi, 'users/ravi/analytics/products/data/tea', { source: 'app' }, 'allowed'],
  ['a category without permission', productManager, 'categories/drinks', { name: 'X' }, 'denied'],
  ['a category', categoryManager, 'categories/drinks', { name: 'X', id: 'drinks' }, 'allowed'],
  [
    'a category of 150 regions',
    categoryManager,
    'categories/drinks',
    { regionId: Array.from({ length: 150 }, (_, number) => `r${number}`) },
    'allowed',
  ],
  ['a subcategory', categoryManager, 'categories/drinks/subcategories/hot', { status: false }, 'allowed'],
  [
    'a subcategory of a deleted category',
    categoryManager,
    'categories/gone/subcategories/new',
    { name: 'New' },
    'denied',
  ],
  ['a vendor reorders a category', vera, 'categories/drinks', { sortedAt: new Date(0) }, 'denied'],
  ['a guest renames a subcategory', guest, 'categories/drinks/subcategories/hot', { name: 'X' }, 'denied'],
  ['an oversized category name', admin, 'categories/drinks', { name: 'X'.repeat(1001) }, 'denied'],
  [
    'a category manager reorders a product',
    categoryManager,
    'products/tea',
    { sortedAt: new Date(0) },
    'allowed',
  ],
  ['a brand manager reorders a product', brandManager, 'products/tea', { sortedAt: new Date(0) }, 'denied'],
  ['a vendor renames a brand', vera, 'brands/assam', { name: 'X' }, 'denied'],
  ['a brand without permission', categoryManager, 'brands/assam', { name: 'X' }, 'denied'],
  ['a brand', brandManager, 'brands/assam', { name: 'X' }, 'allowed'],
  ['a variant type', admin, 'variants/types', { attributes: [1] }, 'denied'],
  [
    "an image document for a vendor's own product",
    vera,
    'media/images/products/1',
    { url: '', size: 1, productId: 'veras' },
    'allowed',
  ],
  [
    'an image document for a product the vendor does not own',
    vera,
    'media/images/products/1',
    { url: '', size: 1, productId: 'tea' },
    'denied',
  ],
])('checks a user who writes %s', async (_, caller, path, fields, expected) =>
  expect(await outcome(asCaller(store, caller).merge(path, fields))).toBe(expected),
);

it('keeps or clears the stored image of a category', async () => {
  const as = asCaller(store, categoryManager);
  await as.update('categories/drinks', { image: { url: '/1.jpg', size: 3 } });
  expect(await store.read('categories/drinks')).toMatchObject({ image: storedImages[0] });
  await as.update('categories/drinks', { image: { url: null, size: null }, banner: [{ url: null }] });
  expect(await store.read('categories/drinks')).toMatchObject({ image: {}, banner: {} });
});

it.each<[string, Caller, found: string[]]>([
  ['a shopper', asha, ['hot']],
  ['a vendor', vera, ['cold', 'hot']],
])('shows %s the right subcategories', async (_, caller, found) => {
  const listed = await asCaller(store, caller).list('categories/drinks/subcategories');
  expect(listed.map(({ id }) => id)).toEqual(found);
});

it.each<[string, Caller, reads: string, deletes: string]>([
  ['an agent', dev, 'denied', 'denied'],
  ['a vendor', vera, 'allowed', 'denied'],
  ['a product manager', productManager, 'allowed', 'allowed'],
])('checks whether %s can read and delete colors', async (_, caller, reads, deletes) => {
  const as = asCaller(store, caller);
  expect(await outcome(as.list('variants/colors/options'))).toBe(reads);
  expect(await outcome(as.delete('variants/colors/options/red'))).toBe(deletes);
});
