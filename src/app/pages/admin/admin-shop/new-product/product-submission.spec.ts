import { fieldOp } from '#domain/cloud/values';
import type { Product } from '#domain/product/product';
import { blankEntry, productDefaults, toForm, type EntryForm, type ProductForm } from './product-form.ts';
import { ProductSubmission } from './product-submission.ts';

const entry = (weight: string, price: number, discountedPrice: number | null): EntryForm => ({
  ...blankEntry(weight),
  price,
  discountedPrice,
  totalQuantity: '5',
});
const build = (changes: Partial<ProductForm>, submission = new ProductSubmission(), loaded = {}) =>
  submission.build(changes, { ...productDefaults, ...loaded, ...changes }, { ...productDefaults, ...loaded });

it.each<[string, Partial<ProductForm>, discountedPrice: number, discount: number]>([
  ['no discount', { prodPrice: 100 }, 100, 0],
  ['a discounted price of 0', { prodPrice: 100, discountedPrice: 0 }, 100, 0],
  ['a discount, to two decimals', { prodPrice: 300, discountedPrice: 200 }, 200, 33.33],
  ['a price list', { isPriceList: true, priceList: [entry('S', 100, 90), entry('L', 200, 150)] }, 90, 25],
  ['a free entry', { isPriceList: true, priceList: [entry('Sample', 0, null)] }, 0, 0],
  ['a hidden price list', { prodPrice: 100, priceList: [entry('S', 10, 5)] }, 100, 0],
])('derives the selling price and discount for %s', (_, changes, discountedPrice, discount) =>
  expect(build(changes).product).toMatchObject({ discountedPrice, discount }),
);

it.each<[Partial<ProductForm>, stored: object]>([
  [{ prodName: ' Green Tea ' }, { prodName: 'Green Tea', nameToSearch: 'green tea' }],
  [
    { minQty: 0, productQty: '00' },
    { minQty: null, productQty: '0' },
  ],
  [{ variantType: 'other' }, { variantType: 'variant' }],
  [{ barcode: {} }, { barcode: '' }],
])('sends nothing but the edit %j', (changes, stored) =>
  expect(build(changes).product).toEqual({ ...stored, updatedAt: expect.any(Date) }),
);

it('clears the stock of a sold-out product that gets packs, so that it no longer counts as sold out', () => {
  const changes = { isPriceList: true, priceList: [entry('S', 100, 90)] };
  expect(build(changes, undefined, { productQty: '0' }).product.productQty).toBe('');
});

it('drops the empty row of a price list that was switched off again', () =>
  expect(build({ prodPrice: 10, priceList: [blankEntry()] }).product.priceList).toEqual([]));

it('tells the server which fields of each stored entry were edited', () => {
  const priceList = ['S', 'M', 'L'].map(weight => ({
    weight,
    price: 10,
    discountedPrice: 10,
    totalQuantity: '5',
  }));
  const stored = { priceList } as unknown as Product;
  const [small, medium, large] = toForm(stored, 'UTC').priceList!;
  const { product } = build(
    { priceList: [{ ...small!, weight: 'Small', price: 12 }, medium!, { ...large!, totalQuantity: '9' }] },
    new ProductSubmission(stored),
  );
  // The old price of an entry without a discount does not become its discounted price.
  expect(product.priceList![0]).toMatchObject({ weight: 'Small', price: 12, discountedPrice: 12 });
  expect(product.priceList!.map(({ edit }) => edit)).toEqual([
    { of: 'S', fields: ['weight', 'price', 'discountedPrice'] },
    { of: 'M', fields: [] },
    { of: 'L', fields: ['totalQuantity'] },
  ]);
  expect(product.loadedEntries).toEqual(['S', 'M', 'L']);
});

it('sends the edits to a list, and takes back those of a failed attempt', () => {
  const submission = new ProductSubmission({ searchKeywords: ['tea', 'green'] });
  const edit = (...searchKeywords: string[]) => build({ searchKeywords }, submission).product.searchKeywords;
  expect(edit('tea', 'leaves')).toEqual(
    fieldOp.editRows(
      [],
      [
        [null, 'leaves'],
        ['green', null],
      ],
    ),
  );
  expect(edit('tea', 'green')).toEqual(
    fieldOp.editRows(
      [],
      [
        [null, 'green'],
        ['leaves', null],
      ],
    ),
  );
});

it('removes one of two equal keywords, also when the save is repeated', () => {
  const submission = new ProductSubmission({ searchKeywords: ['tea', 'tea'] });
  const edit = () => build({ searchKeywords: ['tea'] }, submission).product.searchKeywords;
  const removal = fieldOp.editRows(
    [],
    [
      ['tea', 'tea'],
      ['tea', null],
    ],
  );
  expect([edit(), edit()]).toEqual([removal, removal]);
});

it('sends only the edited fields of a deal and of the subscription discounts, and repeats those of a failed attempt', () => {
  const stored = {
    deal: {
      isAllowed: true,
      discount: 10,
      start: { date: null, time: null },
      end: { date: null, time: null },
    },
    subscription: { isAllowed: true, dailyDiscount: 1, weeklyDiscount: 2 },
  } as unknown as Product;
  const loaded = toForm(stored, 'UTC') as ProductForm;
  const submission = new ProductSubmission(stored);
  const send = (changes: Partial<ProductForm>) => build(changes, submission, loaded).product;
  const deal = { ...loaded.deal, end: '2026-12-31T20:00' };
  const end = { date: deal.end, time: deal.end };
  expect(send({ deal })).toEqual({ 'deal.end': end, updatedAt: expect.any(Date) });
  expect(send({ subscription: { ...loaded.subscription, dailyDiscount: 5 } })).toEqual({
    'deal.end': { date: null, time: null },
    'subscription.dailyDiscount': 5,
    'subscription.monthlyDiscount': null, // was not stored
    updatedAt: expect.any(Date),
  });
});

it('sends the filter values that may be stored, for a comparison with the edited ones', () => {
  const submission = new ProductSubmission({ filters: { color: ['red'] } });
  const edit = (color: string[]) => build({ filters: { color } }, submission).product;
  expect(edit(['blue'])).toMatchObject({ filters: { color: ['blue'] }, loadedFilters: { color: ['red'] } });
  expect(edit(['red'])).toMatchObject({ loadedFilters: { color: ['blue'] } });
});

it('sends the cover only if it was chosen here, or may have been removed here', () => {
  const [first, second] = ['/1.jpg', '/2.jpg'].map(url => ({ url, cover: url === '/1.jpg' }));
  const added = { url: 'data:image/jpeg;base64,AAAA' };
  const loaded = { images: [first!, second!] };
  const submission = new ProductSubmission(loaded);
  const sendCover = (...images: ProductForm['images']) =>
    build({ images }, submission, loaded).product.coverPic;
  expect(sendCover(first!, second!, added)).toBeUndefined();
  expect(sendCover({ ...first!, cover: false }, { ...second!, cover: true }, added)).toEqual({
    url: '/2.jpg',
  });
  expect(sendCover(first!, second!, added)).toEqual({ url: '/1.jpg' }); // the last attempt may have been saved
  expect(build({ images: [first!] }, new ProductSubmission(loaded), loaded).product.coverPic).toEqual({
    url: '/1.jpg',
  });
});

it('repeats the fields and image ids of a failed attempt, and removes an image that it may have uploaded', () => {
  const [first, second] = ['AAAA', 'BB=='].map(data => ({ url: `data:image/jpeg;base64,${data}` }));
  const stored = { url: '/1.jpg', cover: true };
  const submission = new ProductSubmission({ images: [stored] });
  const failed = build({ hsnCode: 'typo', images: [stored, first, second] }, submission);
  expect(failed).toMatchObject({ replacesImages: false, newImages: [{ size: 0.003 }, { size: 0.001 }] });

  const retry = build({ images: [stored, second] }, submission);
  expect(retry).toMatchObject({
    product: { hsnCode: '', loadedImages: ['/1.jpg', ...failed.newImages.map(({ imageId }) => imageId)] },
    replacesImages: true,
    newImages: [failed.newImages[1]],
  });
});

it('edits a product that was imported with nulls, and with numbers as its stock', () => {
  const lists = { priceList: null, images: null, categories: null, searchKeywords: null, filters: null };
  const imported = { prodName: 'Tea', prodPrice: 10, productQty: 3, ...lists } as unknown as Product;
  const stored = { ...productDefaults, ...withoutNulls(toForm(imported, 'UTC')) };
  const submission = new ProductSubmission(imported);
  const { product } = submission.build({ prodPrice: 12 }, { ...stored, prodPrice: 12 }, stored);
  expect(product).toMatchObject({ prodPrice: 12, discountedPrice: 12 });
  expect(stored.productQty).toBe('3');
});

/** As `Editor.load` does. */
const withoutNulls = (form: Partial<ProductForm>) =>
  Object.fromEntries(Object.entries(form).filter(([, value]) => value !== null)) as Partial<ProductForm>;
