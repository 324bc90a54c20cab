import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { newestFirst } from '#domain/cloud/query';
import type { Product } from '#domain/product/product';
import type { Vendor } from '#domain/vendor/vendor';
import { TestApp } from '../testing/test-app.ts';
import { VendorService } from './vendor.service.ts';

let shop: BackendProcess;
let phone: TestApp;
beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => {
  localStorage.clear();
  phone = TestApp.start(shop);
});

const form = { name: 'Corner Bakery', phone: '+919000000001', email: '', details: '', active: true };

it('makes a new vendor, and puts an edited one first without losing what the form does not know', async () => {
  await phone.signIn('+911000000001');
  const save = (vendor: Partial<Vendor>) =>
    phone.ask('vendor:vendorSaved', 'vendor:saveVendor', vendor as Vendor);
  const all = () => phone.documents.list<Vendor>('features/multiVendor/vendors', newestFirst('createdAt'));

  await save(form);
  expect((await all())[0]).toMatchObject(form);
  const { sections, ...spices } = (await all()).find(({ id }) => id === 'demo-vendor')!;
  expect(sections).not.toHaveLength(0);
  await save({ ...spices, details: 'Ground daily' });
  expect((await all())[0]).toMatchObject({ id: 'demo-vendor', details: 'Ground daily', sections });
});

it("lets vendors close their own shop, which their products tell, and nobody else's", async () => {
  const uid = await phone.signIn('+911000000004');
  const vendors = TestBed.inject(VendorService);
  expect(await vendors.updateVendorInfo('marari-landing', { activeByVendor: false })).toBe(false);
  expect(await vendors.updateVendorInfo(uid, { isExclusive: true })).toBe(false);
  expect(await vendors.updateVendorInfo(uid, { activeByVendor: false })).toBe(true);
  await vi.waitFor(
    async () =>
      expect(await phone.documents.read<Product>('products/sea-salt')).toMatchObject({
        inactiveByVendor: true,
      }),
    5000,
  );
});
