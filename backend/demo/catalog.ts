import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { Filter } from '#domain/filter/filter';
import type { BannerLink } from '#domain/links/banner-link';
import { bannerOf, pictureOf } from './pictures/urls.ts';
import { idOf, placeIn, type Records } from './records.ts';
import { everywhere } from './regions.ts';
import { filters } from './product-extras.ts';

interface Shelf {
  /** An emoji, as everywhere in the demo shop. */
  picture: string;
  about: string;
  /** What lies together on it, with a picture each. A shelf without parts holds its goods itself. */
  parts?: Readonly<Record<string, string>>;
  /** The colour of its banner. */
  ground: string;
}

const shelves: Readonly<Record<string, Shelf>> = {
  Fruit: {
    picture: '🍎',
    about: 'Bought at Ernakulam market before sunrise, and on your table the same day.',
    parts: { 'Everyday fruit': '🍌', 'In season': '🥭' },
    ground: 'f58a2c',
  },
  Vegetables: {
    picture: '🥦',
    about: 'Sorted by hand, and never older than a day.',
    parts: { 'For every day': '🥔', 'Greens and roots': '🥬' },
    ground: '3f9a5f',
  },
  'Dairy and eggs': {
    picture: '🥛',
    about: 'From farms around Aluva, cold from the cow to your door.',
    parts: { 'Milk and curd': '🥛', 'Eggs and cheese': '🥚', 'Ice cream': '🍨' },
    ground: '4d8fd1',
  },
  Bakery: {
    picture: '🍞',
    about: 'Our neighbour lights his oven at four every morning.',
    parts: { Bread: '🥖', Cakes: '🍰' },
    ground: 'd98a4a',
  },
  'Fish and meat': {
    picture: '🐟',
    about: 'Landed at Marari, and cleaned the way you want it.',
    parts: { Fish: '🦐', Meat: '🍗' },
    ground: '2f8fa8',
  },
  'Rice and spices': {
    picture: '🍚',
    about: 'What every kitchen in Kochi has at home.',
    parts: { 'Rice and flour': '🌾', 'Lentils and nuts': '🥜', 'Spices and oil': '🌶️' },
    ground: 'c9553d',
  },
  Snacks: {
    picture: '🍫',
    about: 'For four in the afternoon.',
    parts: { Sweet: '🍪', Salty: '🍿', 'Ready to eat': '🍜' },
    ground: '9a5bc0',
  },
  Drinks: {
    picture: '☕',
    about: 'Hot in the rain, cold in April.',
    parts: { 'Tea and coffee': '🍵', 'Juice and water': '🧃' },
    ground: '7a5a44',
  },
  Care: {
    picture: '🧴',
    about: 'For skin, hair, teeth and small knees.',
    parts: { 'Bath and body': '🧼', 'Health and baby': '🍼' },
    ground: 'd9688d',
  },
  Home: {
    picture: '🪴',
    about: 'What a house is always short of.',
    parts: { Cleaning: '🧽', Kitchen: '🍳', 'Light and tools': '💡', 'Plants and flowers': '💐' },
    ground: '4aa58f',
  },
  'School and play': {
    picture: '🎒',
    about: 'For the first day of school, and for all the others.',
    parts: { 'Paper and pens': '✏️', 'Toys and games': '🧸' },
    ground: 'e5a92e',
  },
  Clothes: {
    picture: '👕',
    about: 'Cotton from Marari, and what the rain asks for.',
    ground: '5b7fd6',
  },
};

interface Maker {
  picture: string;
  about: string;
  banner: ReturnType<typeof bannerOf>;
}

const brands: Readonly<Record<string, Maker>> = {
  'Periyar Dairy': {
    picture: '🐄',
    about: 'Forty families with two hundred cows along the Periyar.',
    banner: bannerOf('4d8fd1', '🧈', '🧀', '🥛'),
  },
  'Backwater Bakes': {
    picture: '🥐',
    about: 'Bread and cakes from around the corner.',
    banner: bannerOf('d98a4a', '🥖', '🍰', '🥐'),
  },
  'Palakkad Mills': {
    picture: '🌾',
    about: 'Rice and flour, milled slowly since 1961.',
    banner: bannerOf('c9a24a', '🌾 bag d9a45b', '🍚 bag 3f8f5b', '🍚 bag c9553d'),
  },
  'Wayanad Roasters': {
    picture: '☕',
    about: 'Coffee from the hills, roasted in small drums.',
    banner: bannerOf('7a5a44', '🧋', '☕', '☕ tin 7a4a34'),
  },
  'Malabar Cocoa': {
    picture: '🍫',
    about: 'From the bean to the bar, and never far from either.',
    banner: bannerOf('9a5b4a', '🍫 tin a0563b', '🍪', '🍫'),
  },
  'Neem and Sons': {
    picture: '🌿',
    about: 'Soap and shampoo that your grandmother would know.',
    banner: bannerOf('4aa58f', '🧼', '🌿 box 6fb08a', '🌺 bottle e06a8b'),
  },
  'Marari Cotton': {
    picture: '🧵',
    about: 'Woven, cut and sewn by the sea.',
    banner: bannerOf('5b7fd6', '🧢', '🧦', '👕'),
  },
  'Chitra Paper': {
    picture: '📘',
    about: 'Paper from rags, for everything that is worth writing down.',
    banner: bannerOf('e5a92e', '✏️', '🖍️', '📘'),
  },
};

/** In the order in which shoppers see them. */
export const categoryIds = Object.keys(shelves).map(idOf);
export const brandIds = Object.keys(brands).map(idOf);

/** The ids under which the goods on a shelf, or in a part of it, are filed. */
export const categoriesOf = (part: string): readonly string[] => {
  const shelf = Object.keys(shelves).find(name => name === part || shelves[name]!.parts?.[part]);
  if (!shelf) throw new Error(`The demo shop has no place for ${part}`);
  return shelf === part ? [idOf(shelf)] : [idOf(shelf), idOf(part)];
};

export function linkToPart(name: string): BannerLink {
  const [categoryId, id] = categoriesOf(name);
  return { type: 'subcategory', id, name, categoryId };
}

export const catalog = (now: Date): Records => ({
  ...categories(now),
  ...Object.fromEntries(
    Object.entries(brands).map(([name, { picture, about, banner }], index): [string, Brand] => [
      `brands/${idOf(name)}`,
      {
        name,
        status: true,
        regionId: everywhere,
        description: `<p>${about}</p>`,
        sortedAt: placeIn(now, index),
        image: pictureOf(picture),
        banner,
      },
    ]),
  ),
  'features/filters': { active: true },
  ...Object.fromEntries(
    Object.entries(filters).map(([name, answers]): [string, Filter] => [
      // Without lists of categories and brands it is offered everywhere.
      `features/filters/list/${name}`,
      { name, active: true, values: Object.keys(answers) },
    ]),
  ),
});

const asThree = ([first = '', second = first, third = first]: readonly string[]) =>
  [first, third, second] as const;

function categories(now: Date): Records {
  const records: Record<string, Category | Subcategory> = {};
  for (const [place, [name, { picture, about, parts = {}, ground }]] of Object.entries(shelves).entries()) {
    const path = `categories/${idOf(name)}`;
    const pictures = Object.values(parts);
    records[path] = {
      name,
      status: true,
      regionId: everywhere,
      description: `<p>${about}</p>`,
      image: pictureOf(picture),
      banner: bannerOf(ground, ...asThree(pictures.length ? pictures : ['🧢', '☂️', picture])),
      isSubcategories: pictures.length > 0,
      sortedAt: placeIn(now, place),
    };
    for (const [place, [part, picture]] of Object.entries(parts).entries())
      records[`${path}/subcategories/${idOf(part)}`] = {
        name: part,
        status: true,
        description: '',
        image: pictureOf(picture),
        banner: {},
        sortedAt: placeIn(now, place),
      };
  }
  return records;
}
