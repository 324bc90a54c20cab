import type { Coupon } from '#domain/coupon/coupon';
import { createLink } from '#domain/links/link-kind';
import type { FreeProductLimit } from '#domain/order/free-product-offer';
import type { Product } from '#domain/product/product';
import { bannerId, type Banner } from '#domain/promo/banner';
import type { Offer } from '#domain/promo/offer';
import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';
import { subcategoryLink } from './catalog.ts';
import { bannerImage, coverImage, pileImage } from './images/urls.ts';
import { slugify, sortTimestamp, type Records } from './records.ts';

const mangoProducts = ['Mangoes, Alphonso', 'Mango juice', 'Mango pickle'];

const coupons = (now: Date, products: ReadonlyMap<string, Product>): readonly Omit<Coupon, 'createdAt'>[] => {
  const inAYear = new Date(now.getTime() + 365 * 24 * 3_600_000).toISOString();
  const defaults = {
    usage: 0,
    perUser: 5,
    minOrderAmount: 0,
    maxDiscount: 0,
    validUpto: inAYear,
    applicableStatus: 'all',
    notApplicableProducts: [],
  } as const;
  const onlyFor = (...names: readonly string[]) =>
    names.map(name => ({ id: slugify(name), data: products.get(name)! }));
  return [
    {
      ...defaults,
      name: 'WELCOME50',
      qty: 10_000,
      perUser: 1,
      minOrderAmount: 300,
      type: 'flat',
      amount: 50,
      description: '₹50 off your first order from ₹300.',
    },
    {
      ...defaults,
      name: 'MONSOON10',
      qty: 500,
      minOrderAmount: 500,
      type: 'percentage',
      amount: 10,
      maxDiscount: 150,
      description: '10% off, up to ₹150.',
    },
    {
      ...defaults,
      name: 'MANGO20',
      qty: 200,
      minOrderAmount: 50,
      type: 'percentage',
      amount: 20,
      maxDiscount: 300,
      applicableStatus: 'applicable',
      notApplicableProducts: onlyFor(...mangoProducts),
      description: '20% off everything with mango in it, up to ₹300.',
    },
    {
      ...defaults,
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

const offers: readonly Omit<Offer, 'sortedAt'>[] = [
  {
    name: 'A pineapple a day',
    description: '<p>30% off until they are gone. They come from Vazhakulam every morning.</p>',
    images: [bannerImage('f2b134', '🍍', '🥥', '🍍'), bannerImage('5f9a54', '🌴', '🛵', '🍍')],
    link: { link: subcategoryLink('In season') },
  },
  {
    name: 'Breakfast for four',
    description: '<p>Four croissants or more, and each costs ₹49.</p>',
    images: [bannerImage('d98a4a', '🥐', '☕', '🥐')],
    link: { link: subcategoryLink('Bread') },
  },
  {
    name: 'A present from ₹1,000 on',
    description: '<p>Banana chips from Kozhikode come along, and cost nothing.</p>',
    images: [bannerImage('c9553d', '🎁', '🍌 bag f3c52e', '🎁')],
  },
  {
    name: 'Everything mango',
    description: '<p>Fruit, juice and pickle cost 20% less with the coupon <b>MANGO20</b>.</p>',
    images: [bannerImage('3f9a5f', '🥭 bottle f7a53c', '🥭 jar c9302c', '🥭')],
    link: { link: { type: 'Product', ids: mangoProducts.map(slugify), name: 'Everything mango' } },
  },
];

const banners: readonly Banner[] = [
  {
    active: true,
    org: bannerImage('d98a4a', '🥐', '☕', '🥐').org,
    link: createLink('product', { id: slugify('Croissant'), name: 'Croissant' }),
  },
  {
    active: false,
    org: bannerImage('f2b134', '🍍', '🥥', '🍍').org,
    link: createLink('search', { id: '', name: 'pineapple' }),
  },
];

const video = (now: Date): PromoVideo => ({
  active: false,
  // A freely licensed film by the Blender Foundation.
  videoId: 'aqz-KE-bpKQ',
  thumbnail: coverImage('5f9a54', '🌳', '🐰', '🦋'),
  lastUpdatedAt: now,
});

const popup = (now: Date): PromoPopup => ({
  active: false,
  banner: pileImage('🥭', 'f7a53c'),
  link: { type: 'Product', id: slugify('Mangoes, Alphonso'), name: 'Mangoes, Alphonso' },
  lastUpdatedAt: now,
});

const freeProductOffer: FreeProductLimit = {
  active: true,
  orderAmount: 1000,
  perUser: 3,
  product: { id: slugify('Banana chips, Kozhikode'), type: 'variant', variant: '200 g' },
};

const bestSellers = [
  'Farm milk, full cream',
  'Tender coconut',
  'Country eggs',
  'Matta rice, Palakkad',
  'Coconut oil, cold-pressed',
  'Black tea, Munnar',
];

export const promotionRecords = (now: Date, products: ReadonlyMap<string, Product>): Records => ({
  'features/coupons': { showAllCoupons: true },
  ...Object.fromEntries(
    coupons(now, products).map((coupon, index) => [
      `features/coupons/codes/${coupon.name.toLowerCase()}`,
      { ...coupon, createdAt: sortTimestamp(now, index) },
    ]),
  ),
  ...Object.fromEntries(
    offers.map((offer, index) => [
      `offers/${slugify(offer.name)}`,
      { ...offer, sortedAt: sortTimestamp(now, index) },
    ]),
  ),
  ...Object.fromEntries(
    banners.map((banner, index) => [
      `features/banners/images/${bannerId(index + 1)}`,
      { ...banner, uploadedAt: now },
    ]),
  ),
  'popups/launch': popup(now),
  'videos/promo': video(now),
  'settings/freeProductsLimit': { active: true },
  'settings/freeProductsLimit/limits/banana-chips': freeProductOffer,
  'features/bestsellers': { isActive: true },
  ...Object.fromEntries(
    bestSellers.map((name, index) => [
      `features/bestsellers/products/${slugify(name)}`,
      { data: products.get(name)!, sortedAt: sortTimestamp(now, index) },
    ]),
  ),
});
