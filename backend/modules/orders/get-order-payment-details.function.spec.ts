import { expect, it } from 'vitest';
import type { OrderQuote } from '#domain/order/order-quote';
import { startTestServer } from '#backend/testing/start-test-server';

const server = await startTestServer();
const { store } = server.backend;
const { client } = await server.signIn('+919000000001');
await store.transaction(async tx => {
  await tx.set('products/tea', { prodName: 'Tea', prodPrice: 150, discountedPrice: 120, gst: 5 });
  await tx.set('features/delivery', {
    isAllowAllPincodes: true,
    defaultDeliveryAmt: '40',
    freeDeliveryAmt: '500',
  });
  await tx.set('features/delivery/custom/Express', {
    isAllowAllPincodes: true,
    defaultDeliveryAmt: '90',
    availableLocations: { pincodes: ['682001'] },
  });
});

const quote = (argument: object) =>
  client.request<OrderQuote>({ do: 'call', name: 'orders-getOrderPaymentDetails', argument });
const address = { pincode: '682001', stateCode: '32' };
const tea = { productId: 'tea', quantity: 2, price: 1 };

it('prices cart items from the catalog and adds the delivery charge', async () => {
  expect(await quote({ address, products: [tea, { ...tea, orderType: 'free' }] })).toMatchObject({
    products: [{ price: 120, mrpPrice: 150, gstObj: { value: 5 } }],
    delivery: { deliveryCost: 40, status: 'deliverable', freeDeliveryAmount: 500 },
    totalMrp: 300,
    discountOnMrp: 60,
    totalPayable: 280,
    quoteId: expect.any(String),
  });
});

it('says which items can be paid in cash now, whatever the cart has stored', async () => {
  await store.transaction(tx => tx.set('products/vase', { prodName: 'Vase', prodPrice: 80, isCod: false }));
  const vase = { productId: 'vase', quantity: 1, isCod: true };
  const subscription = { ...tea, orderType: 'subscription', isCod: false };
  const quoteCash = async () => {
    const { products } = await quote({ address, products: [{ ...tea, isCod: false }, vase, subscription] });
    return products.map(({ isCod }) => isCod);
  };
  expect(await quoteCash()).toEqual([true, false, false]);
  await store.transaction(tx => tx.merge('settings/subscription', { isCashAllowed: true }));
  expect(await quoteCash()).toEqual([true, false, true]);
});

it.each<[string, settings: object, deliveryCost: number]>([
  ['names no places to which it is limited', { defaultDeliveryAmt: '25', availableLocations: {} }, 25],
  [
    'is free in a pincode whose charge was entered as a number',
    { defaultDeliveryAmt: '25', deliveryPincodes: [{ pincode: address.pincode, cost: 0 }] },
    0,
  ],
  ['is priced by weight without a base', { deliveryByWeight: { active: true, cost: '5' } }, 20],
])('delivers by a custom option that %s', async (_, settings, deliveryCost) => {
  await store.transaction(async tx => {
    await tx.set('products/rice', { prodName: 'Rice', prodPrice: 10, shippingWeight: 400 });
    await tx.set('features/delivery/custom/Slow', settings);
  });
  const products = [{ productId: 'rice', quantity: 1, price: 10 }];
  expect(await quote({ address, products, customDeliverySettings: { id: 'Slow' } })).toMatchObject({
    delivery: { deliveryCost, status: 'deliverable' },
  });
});

it('accepts a custom delivery option only where it is available', async () => {
  const express = { address, products: [tea], customDeliverySettings: { id: 'Express' } };
  expect(await quote(express)).toMatchObject({ totalPayable: 330 });
  const elsewhere = { ...express, address: { pincode: '110001', stateCode: '07' } };
  await expect(quote(elsewhere)).rejects.toMatchObject({ code: 'invalid' });

  await store.transaction(async tx => {
    await tx.set('settings/states', {
      codes: [
        { state: 'Kerala', code: '32' },
        { state: 'Delhi', code: '07' },
      ],
    });
    await tx.merge('features/delivery/custom/Express', {
      availableLocations: { states: [{ stateCode: '32' }], pincodes: [] },
    });
  });
  const from = (state: string) => quote({ ...express, address: { ...address, state } });
  expect(await from('Kerala')).toMatchObject({ totalPayable: 330 });
  await expect(from('Delhi')).rejects.toMatchObject({ code: 'invalid' });
});
