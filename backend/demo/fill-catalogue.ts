import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { PriceListEntry, Product } from '#domain/product/product';
import type { Transaction } from '../documents/transaction.ts';
import { bakery, dairy, fruit, vegetables } from './catalogue/fresh.ts';
import { care, flowers, home } from './catalogue/house.ts';
import { drinks, snacks, staples } from './catalogue/pantry.ts';
import type { Goods, Pack, Shelf } from './catalogue/shelf.ts';
import { pictureOf } from './pictures/picture.ts';

const shelves: readonly Shelf[] = [
  fruit,
  vegetables,
  dairy,
  bakery,
  staples,
  snacks,
  drinks,
  care,
  home,
  flowers,
];

const brands: Record<string, string> = {
  'Periyar Dairy': '🐄',
  'Palakkad Mills': '🌾',
  'Malabar Cocoa': '🍫',
  'Wayanad Roasters': '☕',
};

export const idOf = (name: string) =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, 40)
    .replace(/^-|-$/g, '');

/** Lists show what was sorted last first. */
const placesFrom = (now: Date) => {
  let place = 0;
  return () => new Date(now.getTime() - place++ * 60_000);
};

/** Writes categories, brands and products, and answers the products by their names. */
export async function fillCatalogue(tx: Transaction): Promise<ReadonlyMap<string, Product>> {
  const products = new Map<string, Product>();
  const [category, part, brand, product] = [1, 2, 3, 4].map(() => placesFrom(tx.now)) as [
    () => Date,
    () => Date,
    () => Date,
    () => Date,
  ];
  for (const [name, picture] of Object.entries(brands)) {
    const record: Brand = {
      name,
      status: true,
      regionId: [],
      description: '',
      sortedAt: brand(),
      image: pictureOf(picture),
      banner: {},
    };
    await tx.set(`brands/${idOf(name)}`, record);
  }
  for (const { name, picture, about, parts } of shelves) {
    const id = idOf(name);
    const record: Category = {
      name,
      status: true,
      regionId: [],
      description: `<p>${about}</p>`,
      image: pictureOf(picture),
      banner: {},
      isSubcategories: parts.length > 1,
      sortedAt: category(),
    };
    await tx.set(`categories/${id}`, record);
    for (const { name, picture, goods } of parts) {
      const partId = `${id}-${idOf(name)}`;
      const record: Subcategory = {
        name,
        status: true,
        description: '',
        image: pictureOf(picture),
        banner: {},
        sortedAt: part(),
      };
      await tx.set(`categories/${id}/subcategories/${partId}`, record);
      for (const row of goods) {
        const record = productFrom(row, [id, partId], product());
        products.set(row.name, record);
        await tx.set(`products/${idOf(row.name)}`, record);
      }
    }
  }
  return products;
}

function productFrom(goods: Goods, categories: readonly string[], sortedAt: Date): Product {
  const { name, picture, about, price, packs = [], brand, gst = 0, rating, left, more } = goods;
  const [list, selling = list] = typeof price === 'number' ? [price] : (price ?? []);
  const priceList = packs.map(entryFrom);
  const prices = priceList.length ? priceList : [{ price: list!, discountedPrice: selling! }];
  const percentOff = prices.map(({ price, discountedPrice }) =>
    Number((((price - discountedPrice!) / price) * 100).toFixed(2)),
  );
  return {
    prodName: name,
    nameToSearch: name.toLowerCase(),
    prodDesc: `<p>${about}</p>`,
    searchKeywords: [],
    productCode: '',
    prodPrice: list ?? null,
    discountedPrice: Math.min(...prices.map(({ discountedPrice }) => discountedPrice!)),
    discount: Math.max(...percentOff),
    purchasePrice: null,
    gst,
    retailDiscount: 0,
    isPriceList: priceList.length > 0,
    variantType: priceList.length ? 'variant' : '',
    priceList,
    productQty: left?.toString() ?? '',
    stopWhenNoQty: true,
    minQty: null,
    maxQty: null,
    shippingWeight: null,
    coverPic: pictureOf(picture),
    images: [pictureOf(picture)],
    color: {},
    categories,
    brands: brand ? [idOf(brand)] : [],
    filters: {},
    vendorId: '',
    status: true,
    subscription: { isAllowed: false, dailyDiscount: null, weeklyDiscount: null, monthlyDiscount: null },
    deal: {
      isAllowed: false,
      discount: 0,
      start: { date: null, time: null },
      end: { date: null, time: null },
    },
    ...(rating && { rating: { avgRating: rating[0], totalRatings: rating[1] } }),
    createdAt: sortedAt,
    updatedAt: sortedAt,
    sortedAt,
    ...more,
  };
}

const entryFrom = ([weight, price, discountedPrice = price]: Pack): PriceListEntry => ({
  weight,
  price,
  discountedPrice,
  totalQuantity: '',
  shippingWeight: null,
  purchasePrice: null,
  barcode: '',
  barcodeNo: '',
});
