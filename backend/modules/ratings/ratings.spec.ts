import { describe, expect, it } from 'vitest';
import type { Order } from '#domain/order/order';
import { createTestJpeg } from '#testing/photo';
import { uploadRules } from '#backend/registry/uploads';
import { handleUpload } from '#backend/services/storage/upload';
import { asCaller, callers } from '#backend/testing/as-caller';
import { startPaymentShop } from '../payments/testing/payment-shop.ts';

const shop = await startPaymentShop();
await shop.merge('settings/environment', { productRatings: true });
const stranger = await shop.addCustomer();
const photo = await createTestJpeg(40, 30);
const review = { rating: 4, review: 'Good', userName: 'Asha' };

const asShopper = (uid: string) => ({ ...callers.shopper, uid });
const upload = (uid: string, path: string) =>
  handleUpload(
    { path, caller: asShopper(uid), dataUrl: async () => photo },
    uploadRules,
    shop.server.backend,
  );

/** A new customer orders a new product, and the order gets the given fields. */
async function buy(fields: Partial<Order> = { status: 'Delivered' }) {
  const [customer, productId] = await Promise.all([shop.addCustomer(), shop.addProduct()]);
  const orderDocId = await customer.placeOrder(productId);
  await shop.merge(`orders/${orderDocId}`, fields);
  const rate = (changes = {}, caller = customer) =>
    caller.call('ratings-submitRating', { ...review, productId, ...changes });
  const check = () => customer.call('ratings-checkProductBought', { productId });
  return {
    customer,
    productId,
    orderDocId,
    rate,
    check,
    path: `products/${productId}/ratings/${customer.uid}`,
  };
}

describe('a product rating', () => {
  it('is stored as pending, with the stars on the order line', async () => {
    const { rate, check, path, orderDocId } = await buy();
    expect(await check()).toEqual({ isBought: true, isReviewed: false });
    await rate({
      line: { orderId: orderDocId, index: 0 },
      status: 'approved',
      photos: [{ url: 'https://example.com' }],
    });
    expect(await shop.store.read(path)).toMatchObject({ ...review, status: 'pending', photos: [] });
    expect((await shop.readOrder(orderDocId)).products[0]!.rating).toBe(4);
    expect(await check()).toEqual({ isBought: true, isReviewed: true });
  });

  it.each<[string, Partial<Order>]>([
    ['is still on its way', { status: 'Dispatched' }],
    ['was unavailable', { status: 'Delivered', unavailable: { 0: 1 } }],
  ])('is refused if the product %s', async (_, fields) => {
    const { rate, check, orderDocId } = await buy(fields);
    expect(await check()).toMatchObject({ isBought: false });
    for (const line of [undefined, { orderId: orderDocId, index: 0 }])
      await expect(rate({ line })).rejects.toMatchObject({ code: 'denied' });
  });

  it('is refused while the shop has no product ratings', async () => {
    const { rate, path, orderDocId } = await buy();
    await shop.merge('settings/environment', { productRatings: false });
    for (const line of [undefined, { orderId: orderDocId, index: 0 }])
      await expect(rate({ line })).rejects.toMatchObject({ code: 'conflict' });
    expect(await shop.store.read(path)).toBeUndefined();
    await shop.merge('settings/environment', { productRatings: true });
  });

  it("cannot borrow another product's line or another customer's order, or be malformed", async () => {
    const { rate, orderDocId } = await buy();
    const line = { orderId: orderDocId, index: 0 };
    await expect(rate({ line, productId: await shop.addProduct() })).rejects.toMatchObject({
      code: 'denied',
    });
    await expect(rate({}, stranger)).rejects.toMatchObject({ code: 'denied' });
    await expect(rate({ line }, stranger)).rejects.toMatchObject({ code: 'not-found' });
    for (const malformed of [{ rating: 6 }, { rating: 2.5 }, { userName: '' }, { review: 'x'.repeat(2001) }])
      await expect(rate(malformed)).rejects.toMatchObject({ code: 'invalid' });
  });

  it('is hidden from others and left out of the average unless it is approved', async () => {
    const { rate, path, productId, customer } = await buy();
    const collection = `products/${productId}/ratings`;
    const summary = async () => (await shop.store.read(`products/${productId}`))!.rating;
    const own = asCaller(shop.store, asShopper(customer.uid));
    const guest = asCaller(shop.store, callers.guest);
    await rate();
    expect([await summary(), await guest.list(collection)]).toEqual([undefined, []]);
    expect(await guest.read(path)).toBeUndefined();
    expect(await own.read(path)).toMatchObject(review);
    await expect(own.update(path, { status: 'approved' })).rejects.toMatchObject({ code: 'denied' });

    await shop.merge(path, { status: 'approved' });
    await shop.set(`${collection}/other`, { ...review, rating: 1, status: 'approved' });
    expect(await summary()).toEqual({ avgRating: 2.5, totalRatings: 2 });
    expect(await guest.list(collection)).toHaveLength(2);

    await rate({ rating: 5 });
    expect(await summary()).toEqual({ avgRating: 1, totalRatings: 1 });
    await shop.store.transaction(tx => tx.delete(`${collection}/other`));
    expect(await summary()).toBeUndefined();
  });

  it('takes three photos from its author, and none after its approval', async () => {
    const { rate, path, productId, customer } = await buy();
    const file = `productRatings/${productId}/${customer.uid}/images/1.png`;
    await rate();
    await expect(upload(stranger.uid, file)).rejects.toMatchObject({ code: 'denied' });
    await Promise.allSettled([1, 2, 3, 4].map(() => upload(customer.uid, file)));
    expect((await shop.store.read(path))!.photos).toHaveLength(3);

    await rate();
    await shop.merge(path, { status: 'approved' });
    await expect(upload(customer.uid, file)).rejects.toMatchObject({ code: 'denied' });
  });
});

it('stores the review of a delivered order, with photos, for its customer only', async () => {
  const { customer, orderDocId } = await buy({ status: 'Dispatched' });
  const rate = (caller = customer) =>
    caller.call('ratings-submitOrderRating', { ...review, orderId: orderDocId });
  await expect(rate()).rejects.toMatchObject({ code: 'conflict' });
  await shop.merge(`orders/${orderDocId}`, { status: 'Delivered' });
  await expect(rate(stranger)).rejects.toMatchObject({ code: 'not-found' });
  await rate();
  const file = `orders/${orderDocId}/rating/images/1.png`;
  await expect(upload(stranger.uid, file)).rejects.toMatchObject({ code: 'denied' });
  const { url } = await upload(customer.uid, file);
  expect((await shop.readOrder(orderDocId)).rating).toMatchObject({
    rating: 4,
    review: 'Good',
    photos: [{ url }],
  });
});

it("takes one signature per order, from the order's customer only", async () => {
  const { customer, orderDocId } = await buy();
  const file = `orders/${orderDocId}/signature/1.png`;
  await expect(upload(stranger.uid, file)).rejects.toMatchObject({ code: 'denied' });
  const { url } = await upload(customer.uid, file);
  await expect(upload(customer.uid, file)).rejects.toMatchObject({ code: 'denied' });
  expect((await shop.readOrder(orderDocId)).userSignUrl).toBe(url);
});
