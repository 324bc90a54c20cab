import type { Coupon } from '#domain/coupon/coupon';
import type { FreeProductLimit } from '#domain/order/free-product-offer';
import type { Product } from '#domain/product/product';
import type { PromoPopup } from '#domain/promo/promo-popup';
import { linkToPart } from './catalog.ts';
import { bannerOf, heapOf } from './pictures/urls.ts';
import { idOf, placeIn, type Records } from './records.ts';

const coupons = (now: Date, products: ReadonlyMap<string, Product>): readonly Omit<Coupon, 'createdAt'>[] => {
  const inAYear = new Date(now.getTime() + 365 * 24 * 3_600_000).toISOString();
  const general = {
    usage: 0,
    perUser: 5,
    minOrderAmount: 0,
    maxDiscount: 0,
    validUpto: inAYear,
    applicableStatus: 'all',
    notApplicableProducts: [],
  } as const;
  const onlyFor = (...names: readonly string[]) =>
    names.map(name => ({ id: idOf(name), data: products.get(name)! }));
  return [
    {
      ...general,
      name: 'WELCOME50',
      qty: 10_000,
      perUser: 1,
      minOrderAmount: 300,
      type: 'flat',
      amount: 50,
      description: '₹50 off your first order from ₹300.',
    },
    {
      ...general,
      name: 'MONSOON10',
      qty: 500,
      minOrderAmount: 500,
      type: 'percentage',
      amount: 10,
      maxDiscount: 150,
      description: '10 % off, up to ₹150.',
    },
    {
      ...general,
      name: 'MANGO20',
      qty: 200,
      type: 'percentage',
      amount: 20,
      applicableStatus: 'applicable',
      notApplicableProducts: onlyFor('Mangoes, Alphonso', 'Mango juice', 'Mango pickle'),
      description: '20 % off everything with mango in it.',
    },
    {
      ...general,
      name: 'PREPAID75',
      qty: 300,
      minOrderAmount: 900,
      type: 'flat',
      amount: 75,
      codAvailable: false,
      description: '₹75 off when you pay online.',
    },
  ];
};

const offers = [
  {
    name: 'A pineapple a day',
    description: '<p>30 % off until they are gone. They come from Vazhakulam every morning.</p>',
    images: [bannerOf('f2b134', '🍍', '🥥', '🍍'), heapOf('🍍', 'fbe7b8')],
    link: { link: linkToPart('In season') },
  },
  {
    name: 'Breakfast for four',
    description: '<p>Four croissants or more, and each costs ₹49.</p>',
    images: [bannerOf('d98a4a', '🥐', '☕', '🥐')],
    link: { link: linkToPart('Bread') },
  },
  {
    name: 'A present from ₹1,000 on',
    description: '<p>Banana chips from Kozhikode come along, and cost nothing.</p>',
    images: [bannerOf('c9553d', '🎁', '🍌 bag f3c52e', '🎁')],
  },
];

const popup = (now: Date): PromoPopup => ({
  active: true,
  banner: heapOf('🥭', 'f7a53c'),
  link: { type: 'Product', id: idOf('Mangoes, Alphonso'), name: 'Mangoes, Alphonso' },
  lastUpdatedAt: now,
});

const present: FreeProductLimit = {
  active: true,
  orderAmount: 1000,
  perUser: 3,
  product: { id: idOf('Banana chips, Kozhikode'), type: 'variant', variant: '200 g' },
};

const bestSellers = [
  'Farm milk, full cream',
  'Tender coconut',
  'Country eggs',
  'Matta rice, Palakkad',
  'Coconut oil, cold-pressed',
  'Black tea, Munnar',
];

export const promotions = (now: Date, products: ReadonlyMap<string, Product>): Records => ({
  'features/coupons': { showAllCoupons: true },
  ...Object.fromEntries(
    coupons(now, products).map((coupon, index) => [
      `features/coupons/codes/${coupon.name.toLowerCase()}`,
      { ...coupon, createdAt: placeIn(now, index) },
    ]),
  ),
  ...Object.fromEntries(
    offers.map((offer, index) => [`offers/${idOf(offer.name)}`, { ...offer, sortedAt: placeIn(now, index) }]),
  ),
  'popups/launch': popup(now),
  'settings/freeProductsLimit': { active: true },
  'settings/freeProductsLimit/limits/banana-chips': present,
  'features/bestsellers': { isActive: true },
  ...Object.fromEntries(
    bestSellers.map((name, index) => [
      `features/bestsellers/products/${idOf(name)}`,
      { data: products.get(name)!, sortedAt: placeIn(now, index) },
    ]),
  ),
});
