import { TestBed } from '@angular/core/testing';
import { photo } from '#testing/photo';
import { Shop } from '#testing/shop';
import type { Brand } from '#domain/brand/brand';
import type { Listed } from '#domain/cloud/values';
import { Bus } from '../../bus/bus.ts';
import { Phone } from '../testing/phone.ts';
import { BrandsService } from './brands.service.ts';

let shop: Shop;
let phone: Phone;

beforeAll(async () => void (shop = await Shop.open()), 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = Phone.start(shop);
  await phone.signIn('+911000000001');
});

const brand = { name: 'Acme', status: true, regionId: [], description: '', sortedAt: new Date('2030-01-01') };

it('keeps stored pictures, and takes new ones', async () => {
  let all: Listed<Brand>[] = [];
  const seen = (fields: object) => vi.waitFor(() => (expect(all[0]).toMatchObject(fields), all[0]!));
  const save = (fields: typeof brand, image: Partial<Brand['image']>, id: string) =>
    phone.ask('brands:saveBrandSuccess', 'brands:saveBrand', fields, [image], [], id);
  TestBed.inject(Bus).on('brands:publishAllBrandsForAdmin', brands => (all = brands));
  await phone.ask('brands:publishAllBrandsForAdmin', 'brands:getAllBrandsForAdmin');

  await save(brand, { url: await photo(400, 300) }, '');
  const saved = await seen({ image: { thumb: expect.stringContaining('/files/brands/') }, banner: {} });
  await TestBed.inject(BrandsService).updateBrandsPosition(saved.id, new Date('2031-01-01'));
  await save({ ...brand, name: 'Acme & Co', status: false }, saved.image, saved.id);
  await seen({ name: 'Acme & Co', image: saved.image, sortedAt: new Date('2031-01-01') });
  const offered = await TestBed.inject(BrandsService).getAllBrandsForSideMenu();
  expect(offered?.map(({ id }) => id)).not.toContain(saved.id);

  await save(brand, {}, saved.id);
  await seen({ image: {} });
  await phone.ask('brands:deleteBrandSuccess', 'brands:deleteBrand', saved.id);
  await vi.waitFor(() => expect(all.map(({ id }) => id)).not.toContain(saved.id));
});
