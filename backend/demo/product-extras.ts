import type { Deal } from '#domain/product/deal';
import type { Product } from '#domain/product/product';
import { appointmentProducts } from './appointments.ts';
import { parsePriceEntry } from './read-products.ts';

const HOUR_MS = 3_600_000;

/** Builds a percentage deal that started yesterday and ends `hours` from now. */
function buildDeal(hours: number, discount: number, now: Date): Deal {
  const toDateTime = (at: number) => ({ date: new Date(at).toISOString(), time: new Date(at).toISOString() });
  return {
    isAllowed: true,
    discount,
    start: toDateTime(now.getTime() - 24 * HOUR_MS),
    end: toDateTime(now.getTime() + hours * HOUR_MS),
  };
}

const withSubscription = (dailyDiscount: number, weeklyDiscount: number, monthlyDiscount: number) => ({
  subscription: { isAllowed: true, dailyDiscount, weeklyDiscount, monthlyDiscount },
});

/** Product fields that products.tsv has no column for, by product name. */
export const productExtras = (now: Date): Readonly<Record<string, Partial<Product>>> => ({
  'Country eggs': {
    variantType: 'pieces',
    priceList: [
      { ...parsePriceEntry('6 11 (12)'), name: 'Half a dozen' },
      { ...parsePriceEntry('12 10.5 (12)'), name: 'A dozen' },
      { ...parsePriceEntry('30 9.5 (12)'), name: 'A tray of 30' },
    ],
  },
  'Farm milk, full cream': withSubscription(8, 5, 3),
  'Curd, thick': withSubscription(8, 5, 3),
  'Milk bread': withSubscription(6, 4, 2),
  'Drinking water': { ...withSubscription(10, 10, 5), minQty: 3 },

  'Pineapple, Vazhakulam': { deal: buildDeal(27, 30, now) },
  'Tender coconut': { deal: buildDeal(8, 20, now) },
  'Banana chips, Kozhikode': { deal: buildDeal(60, 25, now) },
  'Filter coffee, Wayanad': { deal: buildDeal(80, 15, now) },
  'Peanut chikki': { deal: buildDeal(30 * 24, 20, now) },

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

  ...appointmentProducts,

  'Marigold garland': { minQty: 2 },
  'Wedding flowers': { productType: 'quotation' },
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
  color: string;
  code: string;
  emoji: string;
}

/** Products with several colors. The first is the product itself; the others become option documents. */
export const colorOptions: Readonly<Record<string, readonly [ColorOption, ...ColorOption[]]>> = {
  Umbrella: [
    { color: 'Violet', code: '#6b4aa0', emoji: '☂️' },
    { color: 'Red', code: '#b8304f', emoji: '☂️ hue 60' },
    { color: 'Green', code: '#1f8a4c', emoji: '☂️ hue 210' },
    { color: 'Blue', code: '#1c73b8', emoji: '☂️ hue 300' },
  ],
  'T-shirt, cotton': [
    { color: 'Green', code: '#7fd67f', emoji: '👕' },
    { color: 'Blue', code: '#35c3ee', emoji: '👕 hue 60' },
    { color: 'Pink', code: '#f58fc0', emoji: '👕 hue 210' },
    { color: 'Orange', code: '#f5a45c', emoji: '👕 hue 270' },
  ],
  'School bag': [
    { color: 'Pink', code: '#e8357a', emoji: '🎒' },
    { color: 'Green', code: '#12964a', emoji: '🎒 hue 150' },
    { color: 'Blue', code: '#1a8ff0', emoji: '🎒 hue 240' },
  ],
  'Notebook, ruled': [
    { color: 'Blue', code: '#3f7fe0', emoji: '📘' },
    { color: 'Green', code: '#3f9a5f', emoji: '📗' },
    { color: 'Orange', code: '#e58a2b', emoji: '📙' },
    { color: 'Red', code: '#d9483d', emoji: '📕' },
  ],
};

/** Product filters: filter name → value → names of the matching products. */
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
      'Dark chocolate, 70%',
      'Peanut chikki',
      'Banana chips, Kozhikode',
      'Murukku',
      'Popcorn, salted',
      'Vegetable momos',
      'Orange juice',
      'Oats, rolled',
    ],
    'without gluten': [
      'Dark chocolate, 70%',
      'Banana chips, Kozhikode',
      'Murukku',
      'Popcorn, salted',
      'Rice noodles in a cup',
      'Puttu flour',
    ],
    'without added sugar': ['Mango juice', 'Orange juice', 'Peanuts, roasted', 'Green tea, whole leaf'],
  },
};
