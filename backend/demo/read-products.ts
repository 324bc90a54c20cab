import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { roundTo } from '#domain/pricing/round-money';
import type { PriceListEntry, Product } from '#domain/product/product';
import { pileImage, emojiImage } from './images/urls.ts';

/** A parsed row of products.tsv, whose first line contains the column names. */
interface ProductRow {
  /** The name of the subcategory, or of the category if it has no subcategories. */
  category: string;
  name: string;
  brand: string;
  /** The average rating. */
  stars: number;
  product: Omit<Product, 'categories' | 'brands' | 'createdAt' | 'updatedAt' | 'sortedAt'>;
}

const tsvPath = join(import.meta.dirname, 'products.tsv');

export function readProductRows(): ProductRow[] {
  const [header = '', ...lines] = readFileSync(tsvPath, 'utf8').trimEnd().split('\n');
  const columns = header.split('\t');
  return lines.map(line => {
    const cells = line.split('\t');
    return parseRow(Object.fromEntries(columns.map((column, index) => [column, cells[index] ?? ''])));
  });
}

function parseRow(row: Record<string, string>): ProductRow {
  const { category = '', name = '', brand = '', emoji = '', stock = '' } = row;
  const prices = row['price']!.split(', ').map(parsePriceEntry);
  const isPriceList = prices[0]!.weight !== '';
  return {
    category,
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
      priceList: isPriceList ? prices.map(entry => ({ ...entry, totalQuantity: stock })) : [],
      productQty: stock,
      stopWhenNoQty: true,
      minQty: null,
      maxQty: null,
      shippingWeight: null,
      coverPic: emojiImage(emoji),
      images: [emojiImage(emoji), pileImage(emoji, 'f6dcc0')],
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

/** Parses "1 kg 48 (60)": the pack size, the selling price, and the list price if that is higher. */
export function parsePriceEntry(price: string): PriceListEntry {
  const [, weight = '', selling, list = selling] = /^(?:(.+) )?([\d.]+)(?: \((\d+)\))?$/.exec(price) ?? [];
  if (!selling) throw new Error(`Invalid price in the demo products: ${price}`);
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
  roundTo(2, ((price - discountedPrice!) / price) * 100);
