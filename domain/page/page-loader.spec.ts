import { expect, it } from 'vitest';
import type { DocumentReader } from '../cloud/document-reader.ts';
import type { Query } from '../cloud/query.ts';
import { PageLoader } from './page-loader.ts';

it("shows a region's products on a home page without sections, whatever they are listed under", async () => {
  const lists: Record<string, { id: string; [field: string]: unknown }[]> = {
    categories: [
      { id: 'drinks', regionId: ['north'], isSubcategories: true },
      { id: 'fish', regionId: ['south'] },
    ],
    'categories/drinks/subcategories': [{ id: 'tea' }],
    brands: [{ id: 'own', regionId: ['north'] }],
    products: [
      ...Array.from({ length: 50 }, (_, index) => ({ id: `crab-${index}`, categories: ['fish'] })),
      { id: 'juice', categories: ['drinks'] },
      { id: 'green-tea', categories: ['tea'] },
      { id: 'apron', brands: ['own'] },
    ],
  };
  const documents = {
    read: async () => undefined,
    list: async (collection: string, { limit, after }: Query = {}) => {
      const start = lists[collection]!.findIndex(({ id }) => id === after?.[1]) + 1;
      return lists[collection]!.slice(start, limit && start + limit);
    },
  };
  const page = await new PageLoader(documents as DocumentReader, () => {}).load('homepage', 'north');
  expect(page.sections.at(-1)!.products!.map(({ id }) => id)).toEqual(['juice', 'green-tea', 'apron']);
});

it.each([true, false])('shows the vendors of a page while they are switched on: %s', async active => {
  const section = { widgetID: 'sellers', widgetType: 'vendors', location: 'app', sectionName: '' };
  const stored: Record<string, object> = {
    'pages/sellers': { name: 'Sellers', sections: [section] },
    'widgets/sellers': { vendorsList: ['hill-farm'] },
    'settings/environment': { multiVendor: true },
    'features/multiVendor': { active },
  };
  const documents = { read: async (path: string) => stored[path] } as unknown as DocumentReader;
  const page = await new PageLoader(documents, () => {}).load('sellers', '');
  expect(page.sections).toHaveLength(active ? 1 : 0);
});

it('marks a section that could not be read, also on a home page without any other', async () => {
  const section = { widgetID: 'about', widgetType: 'text-block', location: 'app', sectionName: '' };
  const read = async (path: string) => {
    if (path === 'pages/homepage') return { sections: [section] };
    throw new Error('The database is busy');
  };
  const page = await new PageLoader({ read } as unknown as DocumentReader, () => {}).load('homepage', '');
  expect(page.sections).toEqual([{ ...section, hasFailed: true }]);
});
