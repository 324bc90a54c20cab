import { TestBed } from '@angular/core/testing';
import { createTestJpeg } from '#testing/photo';
import { BackendProcess } from '#testing/backend-process';
import type { Brand } from '#domain/brand/brand';
import type { WithId } from '#domain/cloud/values';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';
import { BrandsService } from './brands.service.ts';

let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  await phone.signIn('+911000000001');
});

const brand = { name: 'Acme', status: true, regionId: [], description: '', sortedAt: new Date('2030-01-01') };

it('keeps stored pictures, and takes new ones', async () => {
  let all: WithId<Brand>[] = [];
  const seen = (fields: object) => vi.waitFor(() => (expect(all[0]).toMatchObject(fields), all[0]!));
  const save = (fields: typeof brand, image: Partial<Brand['image']>, id: string) =>
    phone.ask('brands:saveBrandSuccess', 'brands:saveBrand', fields, [image], [], id);
  TestBed.inject(Bus).on('brands:publishAllBrandsForAdmin', brands => (all = brands));
  await phone.ask('brands:publishAllBrandsForAdmin', 'brands:getAllBrandsForAdmin');

  await save(brand, { url: await createTestJpeg(400, 300) }, '');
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
