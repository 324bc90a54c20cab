import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';
import { VendorService } from './vendor.service.ts';
import { AvailableVendors } from './available-vendors.ts';

let shop: BackendProcess;
beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());

const ids = ['nobody', 'little-theatre', 'marari-landing', 'demo-vendor'];

it('offers vendors in the order of the page, and by distance the nearest first', async () => {
  TestApp.start(shop);
  const [offers, vendors] = [TestBed.inject(AvailableVendors), TestBed.inject(VendorService)];
  const offered = async () => (await offers.getVendors(ids)).map(({ id }) => id);
  expect(await offered()).toEqual(ids.slice(1));

  vendors.vendorSettings.update(known => ({ ...known, vendorBasedOnKm: true, vendorDistance: 100 }));
  expect(await offered()).toEqual([]); // from where?
  const { vendorAddress } = (await vendors.getVendorData('marari-landing'))!;
  await vendors.saveLocation({
    place: 'The harbour',
    lat: vendorAddress!.lat!,
    lng: vendorAddress!.lng! + 0.001,
  });
  const all = await offers.getVendors(ids);
  expect(all[0]).toMatchObject({ id: 'marari-landing', distance: expect.any(Number) });
  expect(all).toHaveLength(3);
  expect(await TestBed.inject(LocalStore).get('userPlace')).toMatchObject({ place: 'The harbour' });

  vendors.vendorSettings.update(known => ({ ...known, vendorDistance: all[1].distance! }));
  expect(await offered()).toEqual([all[0].id, all[1].id]); // the limit itself is still within reach
});
