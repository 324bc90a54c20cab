import { TestBed } from '@angular/core/testing';
import { Shop } from '#testing/shop';
import { Store } from '../../platform/store/store.ts';
import { Phone } from '../testing/phone.ts';
import { VendorService } from './vendor.service.ts';
import { VendorsOnOffer } from './vendors-on-offer.ts';

let shop: Shop;
beforeAll(async () => void (shop = await Shop.open()), 60_000);
afterAll(() => shop.close());

const ids = ['nobody', 'little-theatre', 'marari-landing', 'demo-vendor'];

it('offers vendors in the order of the page, and by distance the nearest first', async () => {
  Phone.start(shop);
  const [offers, vendors] = [TestBed.inject(VendorsOnOffer), TestBed.inject(VendorService)];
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
  expect(await TestBed.inject(Store).get('userPlace')).toMatchObject({ place: 'The harbour' });

  vendors.vendorSettings.update(known => ({ ...known, vendorDistance: all[1].distance! }));
  expect(await offered()).toEqual([all[0].id, all[1].id]); // the limit itself is still within reach
});
