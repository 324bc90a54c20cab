import type { Product } from '#domain/product/product';
import { categoriesOf } from './catalogue.ts';
import { pictureOf } from './pictures/addresses.ts';
import { readGoods } from './read-goods.ts';
import { idOf, placeIn, type Records } from './records.ts';
import { colours, filters, specialGoods, type Dyed } from './special-goods.ts';
import { sellerOf } from './vendors.ts';

/** What the demo shop sells, by name. */
export function products(now: Date): ReadonlyMap<string, Product> {
  const special = specialGoods(now);
  return new Map(
    readGoods().map(({ part, name, brand, product }, index) => {
      const addedAt = placeIn(now, index);
      const record: Product = {
        ...product,
        categories: categoriesOf(part),
        brands: brand ? [idOf(brand)] : [],
        filters: answersFor(name),
        ...sellerOf(part),
        createdAt: addedAt,
        updatedAt: addedAt,
        sortedAt: addedAt,
        ...special[name],
      };
      const dyed = colours[name];
      return [name, dyed ? { ...record, ...inColour(dyed[0]), options: dyed.slice(1).map(summary) } : record];
    }),
  );
}

export const productRecords = (products: ReadonlyMap<string, Product>): Records =>
  Object.fromEntries(
    [...products].flatMap(([name, product]) => [
      [`products/${idOf(name)}`, product],
      ...(colours[name] ?? [])
        .slice(1)
        .map((dyed): [string, Product] => [
          `products/${idOf(name)}/options/${idOf(dyed.colour)}`,
          optionOf(name, product, dyed),
        ]),
    ]),
  );

const answersFor = (name: string): Product['filters'] =>
  Object.fromEntries(
    Object.entries(filters)
      .map(([question, answers]): [string, string[]] => [
        question,
        Object.keys(answers).filter(answer => answers[answer]!.includes(name)),
      ])
      .filter(([, answers]) => answers.length),
  );

const inColour = ({ colour, code, picture }: Dyed) => ({
  color: { name: colour, code, image: '' },
  coverPic: pictureOf(picture),
  images: [pictureOf(picture)],
});

const summary = (dyed: Dyed) => ({
  optionId: idOf(dyed.colour),
  color: inColour(dyed).color,
  coverPic: pictureOf(dyed.picture).thumb,
});

function optionOf(name: string, { options: _, ...product }: Product, dyed: Dyed): Product {
  const prodName = `${name}, ${dyed.colour.toLowerCase()}`;
  return {
    ...product,
    ...inColour(dyed),
    prodName,
    nameToSearch: prodName.toLowerCase(),
    ptype: 'child',
    parentId: idOf(name),
  };
}
