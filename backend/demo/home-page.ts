import type { BannerLink } from '#domain/links/banner-link';
import type { PageLayout, Section, WidgetType } from '#domain/page/section';
import type { Widget, WidgetSlide } from '#domain/page/widget';
import type { Product } from '#domain/product/product';
import type { Transaction } from '../documents/transaction.ts';
import { idOf } from './fill-catalogue.ts';
import { demoPeople } from './people.ts';
import { bannerOf } from './pictures/picture.ts';

interface Block {
  type: WidgetType;
  title: string;
  widget?: Widget;
  slides?: readonly (readonly [ReturnType<typeof bannerOf>, BannerLink])[];
  products?: readonly string[];
}

const toPart = (category: string, part: string): BannerLink => ({
  type: 'subcategory',
  id: `${idOf(category)}-${idOf(part)}`,
  name: part,
  categoryId: idOf(category),
});

const blocks: readonly Block[] = [
  {
    type: 'banner-slider',
    title: '',
    slides: [
      [bannerOf('orange', '🍓', '🥭', '🍍'), toPart('Fruit', 'In season')],
      [bannerOf('green', '🥦', '🥕', '🌽'), toPart('Vegetables', 'For every day')],
      [bannerOf('blue', '🥛', '🥚', '🧀'), toPart('Dairy and eggs', 'Milk and curd')],
    ],
  },
  {
    type: 'categories',
    title: 'Shop by category',
    widget: {
      categoryList: [
        'Fruit',
        'Vegetables',
        'Dairy and eggs',
        'Bakery',
        'Rice and spices',
        'Snacks',
        'Drinks',
        'Care',
      ].map(idOf),
    },
  },
  {
    type: 'product-carousel',
    title: 'Best sellers',
    products: [
      'Bananas, Robusta',
      'Avocado, Hass',
      'Farm milk, full cream',
      'Country eggs',
      'Croissant',
      'Filter coffee, Wayanad',
      'Tender coconut',
    ],
  },
  {
    type: 'image-banner',
    title: 'This week',
    slides: [
      [bannerOf('pink', '🌹', '💐', '🌻'), toPart('Flowers', 'Bunches')],
      [bannerOf('sand', '☕', '🥐', '🍪'), toPart('Drinks', 'Tea and coffee')],
    ],
  },
  {
    type: 'brands',
    title: 'Made nearby',
    widget: { brandList: ['Periyar Dairy', 'Palakkad Mills', 'Malabar Cocoa', 'Wayanad Roasters'].map(idOf) },
  },
  {
    type: 'product-list',
    title: 'In season',
    products: [
      'Mangoes, Alphonso',
      'Strawberries, Mahabaleshwar',
      'Pineapple, Vazhakulam',
      'Watermelon',
      'Sweet corn',
      'Marigold garland',
    ],
  },
  { type: 'vendors', title: 'Sellers in our shop', widget: { vendorsList: [demoPeople.vendor.uid] } },
  {
    type: 'text-block',
    title: 'About us',
    widget: {
      description:
        '<p>Three generations, one counter. We began in 1987 with a sack of rice in Market Road, and still weigh everything twice.</p>',
    },
  },
];

/** Lists of the home page show the newest first. */
const placeFrom = (now: Date, place: number) => new Date(now.getTime() - place * 60_000);

export async function fillHomePage(products: ReadonlyMap<string, Product>, tx: Transaction): Promise<void> {
  const sections: Section[] = [];
  for (const [index, { type, title, widget = {}, slides = [], products: names = [] }] of blocks.entries()) {
    const widgetID = `home-${index + 1}-${type}`;
    sections.push({ widgetType: type, widgetID, sectionName: title, location: 'all', regionId: [] });
    await tx.set(`widgets/${widgetID}`, widget);
    for (const [place, [image, link]] of slides.entries()) {
      const slide: WidgetSlide = { image, link, active: true, createdAt: placeFrom(tx.now, place) };
      await tx.set(`widgets/${widgetID}/slides/${place + 1}`, slide);
    }
    for (const [place, name] of names.entries()) {
      const data = products.get(name);
      if (!data) throw new Error(`The demo shop does not sell "${name}"`);
      await tx.set(`widgets/${widgetID}/products/${idOf(name)}`, {
        data,
        sortedAt: placeFrom(tx.now, place),
      });
    }
  }
  const page: PageLayout = { name: 'Home', sections };
  await tx.set('pages/homepage', page);
}
