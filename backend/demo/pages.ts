import type { BannerLink } from '#domain/links/banner-link';
import type { PageLayout, Section, WidgetType } from '#domain/page/section';
import type { Widget, WidgetProduct, WidgetSlide } from '#domain/page/widget';
import type { Product } from '#domain/product/product';
import { brandIds, categoryIds, subcategoryLink } from './catalog.ts';
import { demoUsers } from './users.ts';
import { bannerImage, coverImage, headlineImage, RECIPE_PDF_PATH } from './images/urls.ts';
import { slugify, sortTimestamp, type Records } from './records.ts';
import { allRegionIds } from './regions.ts';
import { serviceIds } from './services.ts';
import { vendorIds } from './vendors.ts';

interface Block {
  type: WidgetType;
  title?: string;
  widget?: Widget;
  slides?: readonly Slide[];
  /** Names of products. */
  products?: readonly string[];
}

type Slide = readonly [image: ReturnType<typeof bannerImage>, link: BannerLink];

const toPage = (id: string): BannerLink => ({ type: 'page', id });

const homepage: readonly Block[] = [
  {
    type: 'banner-slider',
    slides: [
      [headlineImage('fruit', 'd2400a', '🍓', '🍍', '🥭'), subcategoryLink('In season')],
      [headlineImage('vegetables', '1c7340', '🥕', '🌽', '🥦'), subcategoryLink('For every day')],
      [headlineImage('hills', '57357f', '☕ tin 7a4a34', '🌿 jar 5f9a54', '🍯'), toPage('from-the-hills')],
      [headlineImage('flowers', 'b8255c', '🌹', '🌻', '💐'), subcategoryLink('Plants and flowers')],
    ],
  },
  {
    type: 'product-carousel',
    title: 'Best sellers',
    products: [
      'Farm milk, full cream',
      'Bananas, Robusta',
      'Country eggs',
      'Coconut oil, cold-pressed',
      'Croissant',
      'Matta rice, Palakkad',
      'Tomatoes',
      'Umbrella',
    ],
  },
  { type: 'categories', title: 'Shop by category', widget: { categoryList: categoryIds } },
  {
    type: 'image-banner',
    slides: [[headlineImage('tea', '8f4d12', '🥐', '🍪', '☕'), subcategoryLink('Tea and coffee')]],
  },
  {
    type: 'product-list',
    title: 'Only for a short time',
    products: [
      'Pineapple, Vazhakulam',
      'Tender coconut',
      'Banana chips, Kozhikode',
      'Filter coffee, Wayanad',
    ],
  },
  { type: 'vendors', title: 'Sellers in our shop', widget: { vendorsList: vendorIds } },
  { type: 'brands', title: 'Made nearby', widget: { brandList: brandIds } },
  { type: 'services', title: 'We come to you', widget: { serviceList: serviceIds } },
  {
    type: 'product-carousel',
    title: 'For the weekend',
    products: [
      'Pearl spot, cleaned',
      'Prawns',
      'Mangoes, Alphonso',
      'Ice cream, tender coconut',
      'Strawberry cream cake',
      'Kite',
    ],
  },
  {
    type: 'document',
    title: 'Recipe of the month',
    widget: {
      description: 'Fish curry with raw mango, for four, in forty minutes',
      coverImage: coverImage('2f8fa8', '🥥', '🐟', '🥭'),
      btnTxt: 'Get the recipe',
      pdfUrl: RECIPE_PDF_PATH,
    },
  },
  {
    type: 'video-block',
    title: 'For the children',
    widget: {
      // A freely licensed film by the Blender Foundation.
      videoID: 'aqz-KE-bpKQ',
      coverImage: coverImage('5f9a54', '🌳', '🐰', '🦋'),
      description: '<p>Ten minutes of peace, while you put the shopping away.</p>',
    },
  },
  {
    type: 'image-block',
    title: 'Our shop',
    widget: {
      coverImage: coverImage('4d8fd1', '🛵', '🏪', '🌴'),
      description: '<p>21, Market Road. Open from seven to nine, and on Sundays until noon.</p>',
    },
  },
  {
    type: 'text-block',
    title: 'About us',
    widget: {
      description:
        '<p>Three generations, one counter. We began in 1987 with a sack of rice, and still weigh everything twice.</p>',
    },
  },
];

const fromTheHills: readonly Block[] = [
  { type: 'image-banner', slides: [[bannerImage('6a4a8f', '🐘', '⛰️', '🌴'), { type: 'None' }]] },
  {
    type: 'text-block',
    title: 'Idukki and Wayanad',
    widget: {
      description:
        '<p>Twice a month our lorry climbs to 1,500 metres and comes back smelling of coffee, cardamom and rain.</p>',
    },
  },
  {
    type: 'product-list',
    title: 'What it brought this time',
    products: [
      'Filter coffee, Wayanad',
      'Black tea, Munnar',
      'Cardamom, Idukki',
      'Wild honey, Idukki',
      'Black pepper, Wayanad',
      'Dark chocolate, 70%',
    ],
  },
  {
    type: 'text-block',
    title: 'Missing something?',
    widget: { description: '<p>Tap the lorry, and tell our driver what to bring next time.</p>' },
  },
  { type: 'image-banner', slides: [[bannerImage('5f9a54', '🧺', '🍯', '🚚'), toPage('ask-the-driver')]] },
];

/** The form has its own page, because it sends guests back to the home tab. */
const askTheDriver: readonly Block[] = [
  {
    type: 'form',
    title: 'Shall we bring you something?',
    widget: {
      formTitle: 'Shall we bring you something?',
      banner: bannerImage('5f9a54', '🧺', '🍯', '🚚'),
      inputs: [
        { name: 'Your name', type: 'text', required: true },
        { name: 'Email', type: 'email' },
        { name: 'Your wish', type: 'textarea', required: true },
        { name: 'Weight in kg', type: 'number' },
        { name: 'Quality', type: 'select', required: true, options: ['Everyday', 'Premium', 'Organic'] },
        { name: 'Estates', type: 'select', multiple: true, options: ['Idukki', 'Munnar', 'Wayanad'] },
        { name: 'Needed by', type: 'date' },
        { name: 'Photo or shopping list', type: 'document' },
      ],
      buttonName: 'Ask the driver',
      multipleSubmissions: true,
    },
  },
];

const spices: readonly Block[] = [
  {
    type: 'banner-slider',
    slides: [
      [
        headlineImage('spices', 'a8341d', '🌶️ jar c9302c', '🫚 jar f0a81e', '🌿 jar 5f9a54'),
        { type: 'None' },
      ],
    ],
  },
  {
    type: 'text-block',
    title: 'Since 1952',
    widget: {
      description:
        '<p>Fathima ground her first kilogram of chillies for a neighbour. Her grandsons use a larger mill and the same nose.</p>',
    },
  },
  {
    type: 'product-list',
    title: 'Ground last week',
    products: [
      'Kashmiri chilli powder',
      'Turmeric, Alleppey',
      'Cardamom, Idukki',
      'Black pepper, Wayanad',
      'Mango pickle',
      'Coconut oil, cold-pressed',
    ],
  },
];

/** Shown below the description on the coffee's product page. */
const brewing: readonly Block[] = [
  {
    type: 'image-block',
    title: 'How to brew it',
    widget: {
      coverImage: coverImage('7a5a44', '🥛', '☕ tin 7a4a34', '☕'),
      description:
        '<ol><li>Three heaped spoons into the upper half of the filter.</li><li>Boiling water on top, and ten minutes of patience.</li><li>One part of what has dripped through, three parts of hot milk.</li></ol>',
    },
  },
];

interface ComposedPage {
  sections: readonly Section[];
  records: Records;
}

interface Pages {
  records: Records;
  /** The sections of each vendor's page, by vendor id. They are stored in the vendor documents. */
  vendorSections: Readonly<Record<string, readonly Section[]>>;
}

export function demoPages(now: Date, products: ReadonlyMap<string, Product>): Pages {
  const composePage = (page: string, blocks: readonly Block[]) => compose(page, blocks, products, now);
  const home = composePage('home', homepage);
  const hills = composePage('hills', fromTheHills);
  const driver = composePage('driver', askTheDriver);
  const vendor = composePage('spices', spices);
  const coffee = composePage('coffee', brewing);
  const layouts: Record<string, PageLayout> = {
    [`products/${slugify('Filter coffee, Wayanad')}/sections/productWidgets`]: { sections: coffee.sections },
    'pages/ask-the-driver': { name: 'Ask the driver', sections: driver.sections },
    'pages/homepage': { name: 'Home', sections: home.sections },
    'pages/from-the-hills': { name: 'From the hills', sections: hills.sections },
  };
  return {
    records: {
      ...layouts,
      ...home.records,
      ...hills.records,
      ...driver.records,
      ...vendor.records,
      ...coffee.records,
    },
    vendorSections: { [demoUsers.vendor.uid]: vendor.sections },
  };
}

function compose(
  page: string,
  blocks: readonly Block[],
  products: ReadonlyMap<string, Product>,
  now: Date,
): ComposedPage {
  const records: Record<string, object> = {};
  const sections = blocks.map((block, index): Section => {
    const { type, title = '', widget = {}, slides = [], products: names = [] } = block;
    const widgetID = `${page}-${index + 1}`;
    const path = `widgets/${widgetID}` as const;
    records[path] = widget;
    for (const [position, [image, link]] of slides.entries()) {
      const slide: WidgetSlide = { image, link, active: true, createdAt: sortTimestamp(now, position) };
      records[`${path}/slides/${position + 1}`] = slide;
    }
    for (const [position, name] of names.entries()) {
      const data = products.get(name);
      if (!data) throw new Error(`Unknown demo product: ${name}`);
      const entry: WidgetProduct = { data, sortedAt: sortTimestamp(now, position) };
      records[`${path}/products/${slugify(name)}`] = entry;
    }
    return { widgetType: type, widgetID, sectionName: title, location: 'all', regionId: allRegionIds };
  });
  return { sections, records };
}
