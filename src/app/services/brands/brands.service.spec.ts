import { TestBed } from '@angular/core/testing';
import { createTestJpeg } from '#testing/photo';
import { BackendProcess } from '#testing/backend-process';
import type { Brand } from '#domain/brand/brand';
import type { WithId } from '#domain/cloud/values';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';
import { BrandsService } from './brands.service.ts';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  await app.signIn('+911000000001');
});

const brand = { name: 'Acme', status: true, regionId: [], description: '', sortedAt: new Date('2030-01-01') };

it('keeps stored images and uploads new ones', async () => {
  let all: WithId<Brand>[] = [];
  const waitForFirstBrand = (fields: object) =>
    vi.waitFor(() => (expect(all[0]).toMatchObject(fields), all[0]!));
  const save = (fields: typeof brand, image: Partial<Brand['image']>, id: string) =>
    app.request('brands:saveBrandSuccess', 'brands:saveBrand', fields, [image], [], id);
  TestBed.inject(Bus).on('brands:publishAllBrandsForAdmin', brands => (all = brands));
  await app.request('brands:publishAllBrandsForAdmin', 'brands:getAllBrandsForAdmin');

  await save(brand, { url: await createTestJpeg(400, 300) }, '');
  const saved = await waitForFirstBrand({
    image: { thumb: expect.stringContaining('/files/brands/') },
    banner: {},
  });
  await TestBed.inject(BrandsService).updateBrandsPosition(saved.id, new Date('2031-01-01'));
  await save({ ...brand, name: 'Acme & Co', status: false }, saved.image, saved.id);
  await waitForFirstBrand({ name: 'Acme & Co', image: saved.image, sortedAt: new Date('2031-01-01') });
  const activeBrands = await TestBed.inject(BrandsService).getAllBrandsForSideMenu();
  expect(activeBrands?.map(({ id }) => id)).not.toContain(saved.id);

  await save(brand, {}, saved.id);
  await waitForFirstBrand({ image: {} });
  await app.request('brands:deleteBrandSuccess', 'brands:deleteBrand', saved.id);
  await vi.waitFor(() => expect(all.map(({ id }) => id)).not.toContain(saved.id));
});
