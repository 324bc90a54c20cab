import type { Product } from '#domain/product/product';
import { categoriesOf } from './catalog.ts';
import { pictureOf } from './pictures/urls.ts';
import { ratingsOf, summaryOf } from './ratings.ts';
import { readProductRows } from './read-products.ts';
import { idOf, placeIn, type Records } from './records.ts';
import { colorOptions, filters, productExtras, type ColorOption } from './product-extras.ts';
import { vendorOf } from './vendors.ts';

export interface DemoProduct {
  /** By their names, for lists that hold copies of them. */
  products: ReadonlyMap<string, Product>;
  records: Records;
}

export function demoProducts(now: Date): DemoProduct {
  const special = productExtras(now);
  const products = new Map<string, Product>();
  const records: Record<string, object> = {};
  for (const [index, { part, name, brand, stars, product }] of readProductRows().entries()) {
    const path = `products/${idOf(name)}`;
    const ratings = ratingsOf(stars, index, now);
    const [own, ...others] = colorOptions[name] ?? [];
    const addedAt = placeIn(now, index);
    const whole: Product = {
      ...product,
      categories: categoriesOf(part),
      brands: brand ? [idOf(brand)] : [],
      filters: answersFor(name),
      rating: summaryOf(ratings),
      ...vendorOf(part),
      createdAt: addedAt,
      updatedAt: addedAt,
      sortedAt: addedAt,
      ...special[name],
      ...(own && { ...inColour(own), options: others.map(summaryOfColour) }),
    };
    products.set(name, whole);
    records[path] = whole;
    for (const [index, rating] of ratings.entries())
      records[`${path}/ratings/demo-guest-${index + 1}`] = rating;
    for (const other of others) records[`${path}/options/${idOf(other.colour)}`] = optionOf(whole, other);
  }
  return { products, records };
}

const answersFor = (name: string): Product['filters'] =>
  Object.fromEntries(
    Object.entries(filters)
      .map(([question, answers]): [string, string[]] => [
        question,
        Object.keys(answers).filter(answer => answers[answer]!.includes(name)),
      ])
      .filter(([, answers]) => answers.length),
  );

const inColour = ({ colour, code, picture }: ColorOption) => ({
  color: { name: colour, code, image: '' },
  coverPic: pictureOf(picture),
  images: [pictureOf(picture)],
});

const summaryOfColour = (dyed: ColorOption) => ({
  optionId: idOf(dyed.colour),
  color: inColour(dyed).color,
  coverPic: pictureOf(dyed.picture).thumb,
});

function optionOf({ options: _, ...product }: Product, dyed: ColorOption): Product {
  const prodName = `${product.prodName}, ${dyed.colour.toLowerCase()}`;
  return {
    ...product,
    ...inColour(dyed),
    prodName,
    nameToSearch: prodName.toLowerCase(),
    ptype: 'child',
    parentId: idOf(product.prodName),
  };
}
