import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { roundMoney } from '#domain/pricing/round-money';
import type { PriceListEntry, Product } from '#domain/product/product';
import { heapOf, pictureOf } from './pictures/urls.ts';

/** A line of goods.tsv, by the names in its first line. */
export interface ProductRow {
  /** The part of a shelf where it lies, or the shelf. */
  part: string;
  name: string;
  brand: string;
  /** What people give it on average. */
  stars: number;
  product: Omit<Product, 'categories' | 'brands' | 'createdAt' | 'updatedAt' | 'sortedAt'>;
}

const table = join(import.meta.dirname, 'products.tsv');

export function readProductRows(): ProductRow[] {
  const [first = '', ...lines] = readFileSync(table, 'utf8').trimEnd().split('\n');
  const columns = first.split('\t');
  return lines.map(line => {
    const cells = line.split('\t');
    return goodsFrom(Object.fromEntries(columns.map((column, index) => [column, cells[index] ?? ''])));
  });
}

function goodsFrom(row: Record<string, string>): ProductRow {
  const { part = '', name = '', brand = '', picture = '', left = '' } = row;
  const prices = row['price']!.split(', ').map(entryFrom);
  const isPriceList = prices[0]!.weight !== '';
  return {
    part,
    name,
    brand,
    stars: Number(row['rating']),
    product: {
      prodName: name,
      nameToSearch: name.toLowerCase(),
      prodDesc: `<p>${row['about']}</p>`,
      searchKeywords: row['also called'] ? row['also called'].split(', ') : [],
      productCode: '',
      prodPrice: isPriceList ? null : prices[0]!.price,
      discountedPrice: Math.min(...prices.map(({ discountedPrice }) => discountedPrice!)),
      discount: Math.max(...prices.map(percentOff)),
      purchasePrice: null,
      gst: Number(row['tax']),
      retailDiscount: 0,
      isPriceList,
      variantType: isPriceList ? 'variant' : '',
      priceList: isPriceList ? prices.map(entry => ({ ...entry, totalQuantity: left })) : [],
      productQty: left,
      stopWhenNoQty: true,
      minQty: null,
      maxQty: null,
      shippingWeight: null,
      coverPic: pictureOf(picture),
      images: [pictureOf(picture), heapOf(picture, 'f6dcc0')],
      color: {},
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
    },
  };
}

/** "1 kg 48 (60)": what is in the pack, what it costs, and its list price when that is higher. */
export function entryFrom(price: string): PriceListEntry {
  const [, weight = '', selling, list = selling] = /^(?:(.+) )?([\d.]+)(?: \((\d+)\))?$/.exec(price) ?? [];
  if (!selling) throw new Error(`The demo shop's goods have a price that nobody can read: ${price}`);
  return {
    weight,
    price: Number(list),
    discountedPrice: Number(selling),
    totalQuantity: '',
    shippingWeight: null,
    purchasePrice: null,
    barcode: '',
    barcodeNo: '',
  };
}

const percentOff = ({ price, discountedPrice }: PriceListEntry) =>
  roundMoney(((price - discountedPrice!) / price) * 100);
