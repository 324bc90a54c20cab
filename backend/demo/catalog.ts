import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { Filter } from '#domain/filter/filter';
import type { BannerLink } from '#domain/links/banner-link';
import { bannerImage, emojiImage } from './images/urls.ts';
import { slugify, sortTimestamp, type Records } from './records.ts';
import { allRegionIds } from './regions.ts';
import { filters } from './product-extras.ts';

interface DemoCategory {
  /** An emoji subject; see images/urls.ts. */
  emoji: string;
  about: string;
  /** Subcategory names with their emoji. A category without subcategories contains its products directly. */
  subcategories?: Readonly<Record<string, string>>;
  /** The background color of the banner. */
  background: string;
}

const demoCategories: Readonly<Record<string, DemoCategory>> = {
  Fruit: {
    emoji: '🍎',
    about: 'Bought at Ernakulam market before sunrise, and on your table the same day.',
    subcategories: { 'Everyday fruit': '🍌', 'In season': '🥭' },
    background: 'f58a2c',
  },
  Vegetables: {
    emoji: '🥦',
    about: 'Sorted by hand, and never older than a day.',
    subcategories: { 'For every day': '🥔', 'Greens and roots': '🥬' },
    background: '3f9a5f',
  },
  'Dairy and eggs': {
    emoji: '🥛',
    about: 'From farms around Aluva, cold from the cow to your door.',
    subcategories: { 'Milk and curd': '🥛', 'Eggs and cheese': '🥚', 'Ice cream': '🍨' },
    background: '4d8fd1',
  },
  Bakery: {
    emoji: '🍞',
    about: 'Our neighbour lights his oven at four every morning.',
    subcategories: { Bread: '🥖', Cakes: '🍰' },
    background: 'd98a4a',
  },
  'Fish and meat': {
    emoji: '🐟',
    about: 'Landed at Marari, and cleaned the way you want it.',
    subcategories: { Fish: '🦐', Meat: '🍗' },
    background: '2f8fa8',
  },
  'Rice and spices': {
    emoji: '🍚',
    about: 'What every kitchen in Kochi has at home.',
    subcategories: { 'Rice and flour': '🌾', 'Lentils and nuts': '🥜', 'Spices and oil': '🌶️' },
    background: 'c9553d',
  },
  Snacks: {
    emoji: '🍫',
    about: 'For four in the afternoon.',
    subcategories: { Sweet: '🍪', Salty: '🍿', 'Ready to eat': '🍜' },
    background: '9a5bc0',
  },
  Drinks: {
    emoji: '☕',
    about: 'Hot in the rain, cold in April.',
    subcategories: { 'Tea and coffee': '🍵', 'Juice and water': '🧃' },
    background: '7a5a44',
  },
  Care: {
    emoji: '🧴',
    about: 'For skin, hair, teeth and small knees.',
    subcategories: { 'Bath and body': '🧼', 'Health and baby': '🍼' },
    background: 'd9688d',
  },
  Home: {
    emoji: '🪴',
    about: 'What a house is always short of.',
    subcategories: { Cleaning: '🧽', Kitchen: '🍳', 'Light and tools': '💡', 'Plants and flowers': '💐' },
    background: '4aa58f',
  },
  'School and play': {
    emoji: '🎒',
    about: 'For the first day of school, and for all the others.',
    subcategories: { 'Paper and pens': '✏️', 'Toys and games': '🧸' },
    background: 'e5a92e',
  },
  Clothes: {
    emoji: '👕',
    about: 'Cotton from Marari, and what the rain asks for.',
    background: '5b7fd6',
  },
};

interface DemoBrand {
  emoji: string;
  about: string;
  banner: ReturnType<typeof bannerImage>;
}

const brands: Readonly<Record<string, DemoBrand>> = {
  'Periyar Dairy': {
    emoji: '🐄',
    about: 'Forty families with two hundred cows along the Periyar.',
    banner: bannerImage('4d8fd1', '🧈', '🧀', '🥛'),
  },
  'Backwater Bakes': {
    emoji: '🥐',
    about: 'Bread and cakes from around the corner.',
    banner: bannerImage('d98a4a', '🥖', '🍰', '🥐'),
  },
  'Palakkad Mills': {
    emoji: '🌾',
    about: 'Rice and flour, milled slowly since 1961.',
    banner: bannerImage('c9a24a', '🌾 bag d9a45b', '🍚 bag 3f8f5b', '🍚 bag c9553d'),
  },
  'Wayanad Roasters': {
    emoji: '☕',
    about: 'Coffee from the hills, roasted in small drums.',
    banner: bannerImage('7a5a44', '🧋', '☕', '☕ tin 7a4a34'),
  },
  'Malabar Cocoa': {
    emoji: '🍫',
    about: 'From the bean to the bar, and never far from either.',
    banner: bannerImage('9a5b4a', '🍫 tin a0563b', '🍪', '🍫'),
  },
  'Neem and Sons': {
    emoji: '🌿',
    about: 'Soap and shampoo that your grandmother would know.',
    banner: bannerImage('4aa58f', '🧼', '🌿 box 6fb08a', '🌺 bottle e06a8b'),
  },
  'Marari Cotton': {
    emoji: '🧵',
    about: 'Woven, cut and sewn by the sea.',
    banner: bannerImage('5b7fd6', '🧢', '🧦', '👕'),
  },
  'Chitra Paper': {
    emoji: '📘',
    about: 'Paper from rags, for everything that is worth writing down.',
    banner: bannerImage('e5a92e', '✏️', '🖍️', '📘'),
  },
};

/** In display order. */
export const categoryIds = Object.keys(demoCategories).map(slugify);
export const brandIds = Object.keys(brands).map(slugify);

/** Returns the `categories` ids for a product in the named category or subcategory. */
export const findCategoryIds = (categoryName: string): readonly string[] => {
  const parent = Object.keys(demoCategories).find(
    name => name === categoryName || demoCategories[name]!.subcategories?.[categoryName],
  );
  if (!parent) throw new Error(`Unknown demo category: ${categoryName}`);
  return parent === categoryName ? [slugify(parent)] : [slugify(parent), slugify(categoryName)];
};

export function subcategoryLink(name: string): BannerLink {
  const [categoryId, id] = findCategoryIds(name);
  return { type: 'subcategory', id, name, categoryId };
}

export const catalogRecords = (now: Date): Records => ({
  ...categoryRecords(now),
  ...Object.fromEntries(
    Object.entries(brands).map(([name, { emoji, about, banner }], index): [string, Brand] => [
      `brands/${slugify(name)}`,
      {
        name,
        status: true,
        regionId: allRegionIds,
        description: `<p>${about}</p>`,
        sortedAt: sortTimestamp(now, index),
        image: emojiImage(emoji),
        banner,
      },
    ]),
  ),
  'features/filters': { active: true },
  ...Object.fromEntries(
    Object.entries(filters).map(([name, productsByValue]): [string, Filter] => [
      `features/filters/list/${name}`,
      {
        name,
        active: true,
        values: Object.keys(productsByValue),
        categories: Object.entries(demoCategories).flatMap(([category, { subcategories = {} }]) =>
          [category, ...Object.keys(subcategories)].map(slugify),
        ),
        brands: Object.keys(brands).map(slugify),
      },
    ]),
  ),
});

const bannerSubjects = ([first = '', second = first, third = first]: readonly string[]) =>
  [first, third, second] as const;

function categoryRecords(now: Date): Records {
  const records: Record<string, Category | Subcategory> = {};
  for (const [index, [name, { emoji, about, subcategories = {}, background }]] of Object.entries(
    demoCategories,
  ).entries()) {
    const path = `categories/${slugify(name)}` as const;
    const emojis = Object.values(subcategories);
    records[path] = {
      name,
      status: true,
      regionId: allRegionIds,
      description: `<p>${about}</p>`,
      image: emojiImage(emoji),
      banner: bannerImage(background, ...bannerSubjects(emojis.length ? emojis : ['🧢', '☂️', emoji])),
      isSubcategories: emojis.length > 0,
      sortedAt: sortTimestamp(now, index),
    };
    for (const [index, [subcategory, emoji]] of Object.entries(subcategories).entries())
      records[`${path}/subcategories/${slugify(subcategory)}`] = {
        name: subcategory,
        status: true,
        description: '',
        image: emojiImage(emoji),
        banner: {},
        sortedAt: sortTimestamp(now, index),
      };
  }
  return records;
}
