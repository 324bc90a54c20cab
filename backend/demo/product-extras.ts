import type { Deal } from '#domain/product/deal';
import type { Product } from '#domain/product/product';
import { entryFrom } from './read-products.ts';

const hour = 3_600_000;

/** Percent off from yesterday on, for so many hours from now. */
function dealFor(hours: number, discount: number, now: Date): Deal {
  const moment = (at: number) => ({ date: new Date(at).toISOString(), time: new Date(at).toISOString() });
  return {
    isAllowed: true,
    discount,
    start: moment(now.getTime() - 24 * hour),
    end: moment(now.getTime() + hours * hour),
  };
}

const regularly = (dailyDiscount: number, weeklyDiscount: number, monthlyDiscount: number) => ({
  subscription: { isAllowed: true, dailyDiscount, weeklyDiscount, monthlyDiscount },
});

/** What some goods have beside the columns of the table. */
export const productExtras = (now: Date): Readonly<Record<string, Partial<Product>>> => ({
  'Country eggs': {
    variantType: 'pieces',
    priceList: [
      { ...entryFrom('6 11 (12)'), name: 'Half a dozen' },
      { ...entryFrom('12 10.5 (12)'), name: 'A dozen' },
      { ...entryFrom('30 9.5 (12)'), name: 'A tray of 30' },
    ],
  },
  'Farm milk, full cream': regularly(8, 5, 3),
  'Milk bread': regularly(6, 4, 2),
  'Drinking water': { ...regularly(10, 10, 5), minQty: 3 },

  'Pineapple, Vazhakulam': { deal: dealFor(27, 30, now) },
  'Tender coconut': { deal: dealFor(8, 20, now) },
  'Banana chips, Kozhikode': { deal: dealFor(60, 25, now) },
  'Filter coffee, Wayanad': { deal: dealFor(80, 15, now) },
  'Peanut chikki': { deal: dealFor(30 * 24, 20, now) },

  Croissant: {
    priceSlabs: {
      active: true,
      singleSlabs: [
        { qty: [4, 9], price: 49, mrp: 55 },
        { qty: [10, 50], price: 44, mrp: 55 },
      ],
    },
  },
  'Matta rice, Palakkad': {
    priceSlabs: {
      active: true,
      variantSlabs: {
        '5 kg': [{ qty: [2, 20], price: 299, mrp: 350 }],
        '10 kg': [{ qty: [2, 20], price: 579, mrp: 690 }],
      },
    },
    variantGroups: {
      active: true,
      groups: [
        { name: 'To try', variants: ['1 kg'] },
        { name: 'For a family', variants: ['5 kg', '10 kg'] },
      ],
    },
  },

  'Marigold garland': { minQty: 2 },
  Watermelon: { maxQty: 3 },
  'Wild honey, Idukki': { maxQty: 2 },
  Torch: { gstExclusive: true },
  'Silk sari': { isCod: false },
  'Birthday cake, caramel': {
    isCod: false,
    extraCharges: { active: true, charge: 30, chargeAllQty: false, label: 'Box and candles' },
  },
  'Vanilla cones': { extraCharges: { active: true, charge: 10, chargeAllQty: true, label: 'Cool bag' } },
});

export interface ColorOption {
  colour: string;
  code: string;
  picture: string;
}

/** Goods that come in several colours. The first is the product itself, the others have records of their own. */
export const colorOptions: Readonly<Record<string, readonly [ColorOption, ...ColorOption[]]>> = {
  Umbrella: [
    { colour: 'Violet', code: '#6b4aa0', picture: '☂️' },
    { colour: 'Red', code: '#b8304f', picture: '☂️ hue 60' },
    { colour: 'Green', code: '#1f8a4c', picture: '☂️ hue 210' },
    { colour: 'Blue', code: '#1c73b8', picture: '☂️ hue 300' },
  ],
  'T-shirt, cotton': [
    { colour: 'Green', code: '#7fd67f', picture: '👕' },
    { colour: 'Blue', code: '#35c3ee', picture: '👕 hue 60' },
    { colour: 'Pink', code: '#f58fc0', picture: '👕 hue 210' },
    { colour: 'Orange', code: '#f5a45c', picture: '👕 hue 270' },
  ],
  'School bag': [
    { colour: 'Pink', code: '#e8357a', picture: '🎒' },
    { colour: 'Green', code: '#12964a', picture: '🎒 hue 150' },
    { colour: 'Blue', code: '#1a8ff0', picture: '🎒 hue 240' },
  ],
  'Notebook, ruled': [
    { colour: 'Blue', code: '#3f7fe0', picture: '📘' },
    { colour: 'Green', code: '#3f9a5f', picture: '📗' },
    { colour: 'Orange', code: '#e58a2b', picture: '📙' },
    { colour: 'Red', code: '#d9483d', picture: '📕' },
  ],
};

/** How shoppers can narrow a list: a question, its answers, and the goods to which each applies. */
export const filters: Readonly<Record<string, Readonly<Record<string, readonly string[]>>>> = {
  origin: {
    kerala: [
      'Tender coconut',
      'Pineapple, Vazhakulam',
      'Garlic, Vattavada',
      'Country eggs',
      'Matta rice, Palakkad',
      'Cashew nuts, Kollam',
      'Turmeric, Alleppey',
      'Cardamom, Idukki',
      'Wild honey, Idukki',
      'Black pepper, Wayanad',
      'Coconut oil, cold-pressed',
    ],
    maharashtra: [
      'Mangoes, Alphonso',
      'Oranges, Nagpur',
      'Strawberries, Mahabaleshwar',
      'Onions',
      'Grapes, black seedless',
    ],
    'the himalayas': ['Apples, Royal Gala', 'Cherries, Kashmir', 'Peaches, Himachal', 'Pears, Nashpati'],
  },
  diet: {
    vegan: [
      'Dark chocolate, 70 %',
      'Peanut chikki',
      'Banana chips, Kozhikode',
      'Murukku',
      'Popcorn, salted',
      'Vegetable momos',
      'Orange juice',
      'Oats, rolled',
    ],
    'without gluten': [
      'Dark chocolate, 70 %',
      'Banana chips, Kozhikode',
      'Murukku',
      'Popcorn, salted',
      'Rice noodles in a cup',
      'Puttu flour',
    ],
    'without added sugar': ['Mango juice', 'Orange juice', 'Peanuts, roasted', 'Green tea, whole leaf'],
  },
};
