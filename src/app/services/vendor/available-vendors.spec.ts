import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';
import { AvailableVendors } from './available-vendors.ts';
import { singleVendorSettings } from './vendor-settings.ts';
import { VendorService } from './vendor.service.ts';

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

const ids = ['nobody', 'little-theatre', 'marari-landing', 'demo-vendor'];

it('lists vendors in the given order, or nearest first when filtering by distance', async () => {
  TestApp.start(backend);
  const [available, vendors] = [TestBed.inject(AvailableVendors), TestBed.inject(VendorService)];
  const availableIds = async () => (await available.getVendors(ids)).map(({ id }) => id);
  expect(await availableIds()).toEqual(ids.slice(1));

  vendors.vendorSettings.set({ ...singleVendorSettings, vendorBasedOnKm: true, vendorDistance: 100 });
  expect(await availableIds()).toEqual([]); // no customer location yet
  const { vendorAddress } = (await vendors.getVendorData('marari-landing'))!;
  await vendors.saveLocation({
    place: 'The harbour',
    lat: vendorAddress!.lat!,
    lng: vendorAddress!.lng! + 0.001,
  });
  // More than the server answers for in one request. Without an address they are left out.
  const others = Array.from({ length: 100 }, (_, number) => `other${number}`);
  await Promise.all(
    others.map(id => backend.put(`features/multiVendor/vendors/${id}`, { name: id, active: true })),
  );
  const all = await available.getVendors([...others, ...ids]);
  expect(all[0]).toMatchObject({ id: 'marari-landing', distance: expect.any(Number) });
  expect(all).toHaveLength(3);
  expect(await TestBed.inject(LocalStore).get('userPlace')).toMatchObject({ place: 'The harbour' });

  vendors.vendorSettings.update(settings => settings && { ...settings, vendorDistance: all[1].distance! });
  expect(await availableIds()).toEqual([all[0].id, all[1].id]); // the limit is inclusive
});
