import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { builtInEnvironment } from '#domain/config/environment';
import type { Section } from '#domain/page/section';
import { ConfigService } from '#app/platform/config/config.service';
import { Documents } from '#app/platform/cloud/documents';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';
import { WidgetsService } from './widgets.service.ts';

it('loads all home page sections in order', async () => {
  const backend = await BackendProcess.open();
  TestApp.start(backend);
  const page = await TestBed.inject(WidgetsService).getSections();
  await backend.close();

  const [banners, bestSellers, categories] = page!.sections;
  expect(page!.sections.map(({ widgetType }) => widgetType)).toEqual(
    expect.arrayContaining(['banner-slider', 'categories', 'product-carousel', 'product-list', 'vendors']),
  );
  expect(banners.slides!.map(({ id }) => id)).toEqual(['1', '2', '3', '4']);
  expect(categories.entries!.slice(0, 2).map(({ name }) => name)).toEqual(['Fruit', 'Vegetables']);
  expect(bestSellers.products![0].data.prodName).toBe('Farm milk, full cream');
});

const section = (name: string, fields: Partial<Section> = {}): Section => ({
  widgetType: 'categories',
  widgetID: 'w1',
  sectionName: name,
  location: 'all',
  ...fields,
});

const records: Record<string, unknown> = {
  'features/multiRegion': { active: true },
  'pages/homepage': {
    sections: [
      section('everywhere'),
      section('in the north', { regionId: ['north'], location: 'app' }),
      section('on the web', { regionId: ['north'], location: 'web' }),
      section('unknown widget type', { regionId: ['north'], widgetType: 'game' as never }),
      section('with nothing in it', { regionId: ['north'], widgetID: 'w2' }),
    ],
  },
  'widgets/w1': { categoryList: ['tea', 'gone', 'switched-off', 'rice'] },
  categories: [
    { id: 'rice', regionId: ['north'] },
    { id: 'switched-off', regionId: ['north'], status: false },
    { id: 'tea', regionId: [] },
  ],
};

it.each([
  ['north', ['in the north: rice']],
  [undefined, ['everywhere: tea, rice', 'in the north: tea, rice']],
])('a shopper in the region %s sees %j', async (region, shown) => {
  const read = async (path: string) => records[path];
  TestBed.configureTestingModule({
    providers: [
      { provide: Documents, useValue: { read, list: read } },
      { provide: ConfigService, useValue: { environment: { ...builtInEnvironment, multiRegion: true } } },
    ],
  });
  const store = TestBed.inject(LocalStore);
  await store.set('region', region ? { id: region, name: 'North', pincode: null, vendorId: null } : null);
  const page = await TestBed.inject(WidgetsService).getSections();
  const named = page!.sections.map(({ sectionName, entries }) => {
    return `${sectionName}: ${entries!.map(({ id }) => id).join(', ')}`;
  });
  expect(named).toEqual(shown);
});

it("does not take a vendor's page that could not be read for an empty one", async () => {
  const read = async () => Promise.reject(new Error('The database is busy'));
  const list = async () => [{ id: 'rice', prodName: 'Rice' }];
  TestBed.configureTestingModule({ providers: [{ provide: Documents, useValue: { read, list } }] });
  const sections = [section('About us', { widgetType: 'text-block' })];
  const found = await TestBed.inject(WidgetsService).getVendorSections({
    id: 'v1',
    name: 'Vera',
    active: true,
    sections,
  });
  expect(found).toEqual([{ ...sections[0], hasFailed: true }]);
});

it('leaves a slide without an image out of a banner row, and keeps its place in a slider', async () => {
  const slides = [
    { id: 'empty', image: { org: '' } },
    { id: 'phone', image: { org: '', mob: 'mob.jpg' } },
  ];
  TestBed.configureTestingModule({
    providers: [{ provide: Documents, useValue: { read: async () => undefined, list: async () => slides } }],
  });
  const types = ['image-banner', 'banner-slider'] as const;
  const sections = await TestBed.inject(WidgetsService).resolveSections(
    types.map(widgetType => section(widgetType, { widgetType })),
  );
  expect(sections.map(({ slides }) => slides!.map(({ id }) => id))).toEqual([['phone'], ['empty', 'phone']]);
});

it('loads a list with more ids than one query can have', async () => {
  const backend = await BackendProcess.open();
  TestApp.start(backend);
  const ids = ['vegetables', ...Array.from({ length: 150 }, (_, index) => `deleted-${index}`), 'fruit'];
  const found = await TestBed.inject(WidgetsService).getMultipleTaggedItems(ids, 'categories');
  await backend.close();
  expect(found.map(({ id }) => id)).toEqual(['vegetables', 'fruit']);
});
