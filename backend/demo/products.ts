import type { Product } from '#domain/product/product';
import { summarizeRatings } from '#domain/rating/rating';
import { findCategoryIds } from './catalog.ts';
import { emojiImage } from './images/urls.ts';
import { buildRatings } from './ratings.ts';
import { readProductRows } from './read-products.ts';
import { slugify, sortTimestamp, type Records } from './records.ts';
import { colorOptions, filters, productExtras, type ColorOption } from './product-extras.ts';
import { vendorFields } from './vendors.ts';

interface DemoProducts {
  /** Keyed by name, for widgets and lists that embed copies of products. */
  products: ReadonlyMap<string, Product>;
  records: Records;
}

export function demoProducts(now: Date): DemoProducts {
  const extras = productExtras(now);
  const products = new Map<string, Product>();
  const records: Record<string, object> = {};
  for (const [index, { category, name, brand, stars, product }] of readProductRows().entries()) {
    const path = `products/${slugify(name)}` as const;
    const ratings = buildRatings(stars, index, now);
    const [mainColor, ...otherColors] = colorOptions[name] ?? [];
    const addedAt = sortTimestamp(now, index);
    const fullProduct: Product = {
      ...product,
      categories: findCategoryIds(category),
      brands: brand ? [slugify(brand)] : [],
      filters: filterValues(name),
      rating: summarizeRatings(ratings),
      ...vendorFields(category),
      createdAt: addedAt,
      updatedAt: addedAt,
      sortedAt: addedAt,
      ...extras[name],
      ...(mainColor && {
        ...colorFields(mainColor),
        options: otherColors.map(option => optionSummary(name, option)),
      }),
    };
    products.set(name, fullProduct);
    // The ratings come first, so that the product is not updated once for each of them.
    for (const [index, rating] of ratings.entries())
      records[`${path}/ratings/demo-guest-${index + 1}`] = rating;
    records[path] = fullProduct;
    for (const option of otherColors)
      records[`${path}/options/${optionId(name, option)}`] = buildOption(fullProduct, option);
  }
  return { products, records };
}

const filterValues = (name: string): Product['filters'] =>
  Object.fromEntries(
    Object.entries(filters)
      .map(([filterName, productsByValue]): [string, string[]] => [
        filterName,
        Object.keys(productsByValue).filter(value => productsByValue[value]!.includes(name)),
      ])
      .filter(([, values]) => values.length),
  );

const colorFields = ({ color, code, emoji }: ColorOption) => ({
  color: { name: color, code, image: '' },
  coverPic: emojiImage(emoji),
  images: [emojiImage(emoji)],
});

/** Options of different products cannot share an id, because a cart identifies them by it. */
const optionId = (productName: string, { color }: ColorOption) => slugify(`${productName} ${color}`);

const optionSummary = (productName: string, option: ColorOption) => ({
  optionId: optionId(productName, option),
  color: colorFields(option).color,
  coverPic: emojiImage(option.emoji).thumb,
});

function buildOption({ options: _, ...product }: Product, option: ColorOption): Product {
  const prodName = `${product.prodName}, ${option.color.toLowerCase()}`;
  return {
    ...product,
    ...colorFields(option),
    prodName,
    nameToSearch: prodName.toLowerCase(),
    ptype: 'child',
    parentId: slugify(product.prodName),
  };
}
