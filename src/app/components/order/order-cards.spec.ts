import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Order } from '#domain/order/order';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { OrderAddressComponent } from './order-address/order-address.component.ts';
import { OrderPaymentInfoComponent } from './order-payment-info/order-payment-info.component.ts';
import { OrderPricesComponent } from './order-prices/order-prices.component.ts';
import { PriceDetailsComponent } from './price-details/price-details.component.ts';
import { VendorProgressComponent } from './vendor-progress/vendor-progress.component.ts';

showLabelParameters();

const order = {
  ...{ status: 'Confirmed', products: [{ name: 'Tea' }], totalAmountToPaid: 90, totalMrp: 90, defaultGst: 0 },
  ...{ address: { name: 'Asha', phoneNo: '+919000000001' }, deliveryGstObj: { value: 0, total: 0 } },
  ...{ storePickupObj: {}, payment: { completed: false, mode: 'cash', details: null } },
} as unknown as Order;
const pickup = { storePickupObj: { charges: 0, storeAddress: { address: 'Main Street' } } };

function textOf(component: Type<unknown>, inputs: Record<string, unknown>): string {
  const fixture = TestBed.createComponent(component);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  fixture.detectChanges();
  return (fixture.nativeElement as HTMLElement).textContent;
}

it('names the customer of a pickup order to staff', () => {
  const text = textOf(OrderAddressComponent, { order: { ...order, ...pickup }, audience: 'staff' });
  for (const part of ['Main Street', 'Asha', '+919000000001']) expect(text).toContain(part);
});

const HOUR_MS = 60 * 60_000;
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS);
const instant = { instantDelivery: { selected: true, time: '2 hrs' } };

it.each([
  ['a promise that can still be kept', { ...instant, createdAt: hoursAgo(1) }, ['within']],
  ['a promise that has passed', { ...instant, createdAt: hoursAgo(3) }, ['within', 'planned_time_passed']],
  ['a chosen day that has passed', { scheduledDate: hoursAgo(48) }, ['DAY', 'planned_time_passed']],
  [
    'a chosen day that has passed while the order is on its way',
    { scheduledDate: hoursAgo(48), status: 'Dispatched' },
    ['DAY', 'planned_time_passed'],
  ],
  ['the promise of a delivered order', { ...instant, createdAt: hoursAgo(1), status: 'Delivered' }, []],
  [
    'no time of a subscription, whose days have their own orders',
    { ...instant, createdAt: hoursAgo(3), products: [{ name: 'Milk', orderType: 'subscription' }] },
    [],
  ],
])('tells the customer about %s', (_, fields, labels) => {
  const text = textOf(OrderAddressComponent, { order: { ...order, ...fields } });
  const withoutDay = text.replace(/\w{3}, \d+ \w{3}/, 'DAY');
  expect(withoutDay.match(/within|DAY|planned_time_\w+/g) ?? []).toEqual(labels);
});

it.each([
  ['to the delivery agent', {}, 'pay_to_delivery_agent'],
  ['in the store', pickup, 'amount_payable'],
  ['no more after the delivery, before the agent has recorded the cash', { status: 'Delivered' }, undefined],
])('tells the customer what to pay %s', (_, fields, label) => {
  const text = textOf(OrderPaymentInfoComponent, { order: { ...order, ...fields } });
  expect(/pay_to_delivery_agent|amount_payable/.exec(text)?.[0]).toBe(label);
});

it.each([
  ['its rest was collected in cash', {}, { online: 50, other: 40 }, 'SHARED.cash'],
  [
    'its cash was collected before all items became unavailable',
    { status: 'Cancelled', totalAmountToPaid: 0 },
    { other: 90 },
    'SHARED.cash',
  ],
  ['the online part covers what is left of it', {}, { online: 90 }, 'Paytm'],
  [
    'the wallet covers what is left of it, before the delivery',
    { payment: { completed: false, mode: 'cash' } },
    { wallet: 90 },
    'ADMIN_CHAT.wallet',
  ],
  [
    'it was paid online, and a proof of another payment was sent',
    { payment: { completed: true, mode: 'paytm', optionName: 'Bank' } },
    { online: 90 },
    'Paytm',
  ],
  [
    'an agent does not see the proof',
    { payment: { completed: true, mode: 'upiManual' } },
    { other: 90 },
    'SHARED.upi_manual',
  ],
])('tells staff what an order was paid with if %s', (_, fields, paid, mode) => {
  const payment = { completed: true, mode: 'cash' };
  const partialPayment = { online: { mode: 'paytm' } };
  const paidOrder = { ...order, payment, partialPayment, ledger: { paid }, ...fields };
  const text = textOf(OrderPaymentInfoComponent, { order: paidOrder, audience: 'staff' });
  expect(/paid_using Asha (\S+)/.exec(text)?.[1]).toBe(mode);
});

it.each([
  ['is being checked', false, 'payment_being_checked'],
  ['has been accepted', true, 'payment_is_successful'],
])('tells the customer that a reported bank transfer %s', (_, isAccepted, label) => {
  const proof = { mode: 'custom', textDetails: 'Transfer 4711' };
  const fields = isAccepted
    ? { payment: { completed: true, ...proof }, ledger: { paid: { other: 90 } } }
    : { payment: { completed: false }, claim: { amount: 90, ...proof } };
  const text = textOf(OrderPaymentInfoComponent, { order: { ...order, ...fields } });
  expect(text).toContain('Transfer 4711');
  expect(/payment_(being|is)_\w+/.exec(text)?.[0]).toBe(label);
});

it('still shows a payment proof after staff have recorded that the payment never arrived', () => {
  const payment = { completed: false, mode: 'upiManual', status: 'failed', screenshot: '/files/proof.png' };
  const cancelled = { ...order, status: 'Cancelled', payment, ledger: { paid: { other: 0 } } };
  const text = textOf(OrderPaymentInfoComponent, { order: cancelled, audience: 'staff' });
  expect(text).toContain('uploaded_payment_ss');
});

it('calls only the delivery free, not the subtotal of a quotation or a pickup', () => {
  const countFree = (fields: object) =>
    textOf(PriceDetailsComponent, { order: { ...order, totalMrp: 0, ...fields } }).split('ORDER_SUMMARY.free')
      .length - 1;
  expect([countFree({}), countFree(pickup)]).toEqual([1, 0]);
});

it.each([
  ['prepared', 0, false],
  ['prepared', 1, true],
  ['cancelled', 1, true],
  ['cancelled', 3, false],
])(
  'tells staff how many items a vendor has of a %s line of 3 with %i missing: %s',
  (status, unavailableQty, isTold) => {
    const line = { quantity: 3, vendorStatus: { id: 'vera', status, unavailableQty } };
    expect(textOf(VendorProgressComponent, { line }).includes('available_qty_txt')).toBe(isTold);
  },
);

it('tells the customer what is left to pay after a payment of a part and a return', () => {
  const fields = { returnedPrice: 30, ledger: { paid: { other: 20 } } };
  const text = textOf(OrderPricesComponent, { order: { ...order, ...fields } });
  expect(text.replaceAll(/\s+/g, ' ')).toMatch(
    /amount_paid−\$20.00.*returned−\$30.00.*amount_payable \$40.00/,
  );
});
