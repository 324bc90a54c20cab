import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { newestFirst } from '#domain/cloud/query';
import { builtInEnvironment } from '#domain/config/environment';
import type { Vendor } from '#domain/vendor/vendor';
import { ConfigService } from '#app/platform/config/config.service';
import { TestApp } from '../testing/test-app.ts';
import { VendorService } from './vendor.service.ts';

let backend: BackendProcess;
let app: TestApp;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
});

const form = { name: 'Corner Bakery', phone: '+919000000001', email: '', details: '', active: true };

it('creates a vendor, and lists an edited one first without losing fields outside the form', async () => {
  await app.signIn('+911000000001');
  const save = (vendor: Partial<Vendor>) =>
    app.request('vendor:vendorSaved', 'vendor:saveVendor', vendor as Vendor);
  const all = () => app.documents.list('features/multiVendor/vendors', newestFirst('createdAt'));

  await save(form);
  expect((await all())[0]).toMatchObject(form);
  const { sections, ...spices } = (await all()).find(({ id }) => id === 'demo-vendor')!;
  expect(sections).not.toHaveLength(0);
  await save({ ...spices, details: 'Ground daily' });
  expect((await all())[0]).toMatchObject({ id: 'demo-vendor', details: 'Ground daily', sections });
});

it('lets vendors deactivate only their own store, which marks their products inactive', async () => {
  const uid = await app.signIn('+911000000004');
  const vendors = TestBed.inject(VendorService);
  expect(await vendors.updateVendorInfo('marari-landing', { activeByVendor: false })).toBe(false);
  expect(await vendors.updateVendorInfo(uid, { isExclusive: true })).toBe(false);
  expect(await vendors.updateVendorInfo(uid, { activeByVendor: false })).toBe(true);
  await vi.waitFor(
    async () =>
      expect(await app.documents.read('products/sea-salt')).toMatchObject({
        inactiveByVendor: true,
      }),
    5000,
  );
});

it('follows which vendors are exclusive while the app is open', async () => {
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, multiVendor: true };
  const vendors = TestBed.inject(VendorService);
  const expectExclusive = (ids: string[]) =>
    vi.waitFor(async () => expect(await vendors.getExclusiveVendors()).toEqual(ids));
  await backend.change('features/multiVendor', { active: true });
  await expectExclusive([]);
  await backend.put('features/multiVendor/vendors/saffron', { ...form, isExclusive: true });
  await expectExclusive(['saffron']);
  await backend.change('features/multiVendor', { active: false });
  await expectExclusive([]);
});
