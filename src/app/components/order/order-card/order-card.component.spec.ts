import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Order } from '#domain/order/order';
import { applyVendorStatus } from '#domain/vendor/vendor-order';
import { OrderPaymentInfoComponent } from '../order-payment-info/order-payment-info.component.ts';
import { OrderCardComponent } from './order-card.component.ts';

function textOf(component: Type<unknown>, order: Order, audience: string): string {
  const fixture = TestBed.createComponent(component);
  fixture.componentRef.setInput('order', order);
  fixture.componentRef.setInput('audience', audience);
  fixture.detectChanges();
  return (fixture.nativeElement as HTMLElement).textContent;
}

it.each([
  ['only once the cash of its purchase has been collected', 'cash', { purchaseOrderId: 'p1' }, false],
  ['when that cash has been collected', 'cash', { purchaseOrderId: 'p1', funded: 30 }, true],
])('shows a subscription delivery as paid %s', (_, mode, subscription, isPaid) => {
  const order = {
    ...{ orderId: 57, orderType: 'subscription', subscription, status: 'Confirmed', createdAt: new Date() },
    ...{ products: [{ name: 'Milk' }], address: { name: 'Asha' }, totalAmountToPaid: 30 },
    payment: { completed: true, mode, details: null, status: 'completed' },
  } as unknown as Order;
  const texts = [OrderCardComponent, OrderPaymentInfoComponent].map(component =>
    textOf(component, order, 'staff'),
  );
  expect(texts.map(text => /payment_(un)?paid|paid_using|will_pay/.exec(text)?.[0])).toEqual(
    isPaid ? ['payment_paid', 'paid_using'] : [undefined, undefined],
  );
});

const unpaid = { completed: false, mode: null, details: null };

it.each<[mark: string, what: string, change: (order: Order) => Partial<Order>]>([
  ['select_delivery_agent', 'the agent rejected the order', () => ({ deliveryStatus: 'rejected' })],
  [
    'cancelled_by_vendor',
    'the vendor cancelled',
    order => applyVendorStatus(order, 'vera', { status: 'cancelled' }),
  ],
  ['planned_time_passed', 'its delivery day had passed', () => ({ scheduledDate: new Date(0) })],
  ['unpaid_items_reserved', 'it was confirmed unpaid', () => ({ payment: unpaid })],
  [
    'collect_cash',
    'the first day of its subscription has come, and no agent collects the cash',
    ({ products: [line] }) => ({
      ...{ products: [{ ...line!, orderType: 'subscription' }], totalAmountToPaid: 80 },
      ...{ ledger: { stock: [], coupon: '', freeProducts: [], slot: null, transferred: {} } },
      deliveryAgentId: '',
    }),
  ],
  ['', 'the vendor prepared everything', order => applyVendorStatus(order, 'vera', { status: 'prepared' })],
  ['', 'the order was called off', () => ({ status: 'Cancelled', deliveryStatus: 'rejected' })],
  [
    'owed_by_store',
    'it was called off although the agent had collected its cash',
    () => ({ status: 'Cancelled', ledger: { paid: { other: 80 } } as Order['ledger'] }),
  ],
])('marks an order with "%s" for staff, and never for the customer, after %s', (mark, _, change) => {
  const order = {
    ...{ orderId: 57, status: 'Confirmed', createdAt: new Date(), deliveryAgentId: 'rahul' },
    payment: { ...unpaid, mode: 'cash' },
    products: [{ name: 'Bread', vendorId: 'vera', quantity: 2, price: 40 }],
  } as unknown as Order;
  const marks = ['staff', 'customer'].map(
    audience =>
      /select_delivery_agent|cancelled_by_vendor|owed_by_store|planned_time_passed|unpaid_items_reserved|collect_cash/.exec(
        textOf(OrderCardComponent, { ...order, ...change(order) }, audience),
      )?.[0] ?? '',
  );
  expect(marks).toEqual([mark, '']);
});

it.each<[what: string, agreed: Partial<Order>, shown: string]>([
  [
    'the pickup instead of a delivery option',
    { storePickupObj: { charges: 0 }, deliveryOption: 'Express' },
    'store_pickup',
  ],
  ['the delivery option that was paid for', { deliveryOption: 'Express' }, 'Express'],
])('names %s', (_, agreed, shown) => {
  const order = { status: 'Confirmed', createdAt: new Date(), products: [], payment: {}, ...agreed };
  const text = textOf(OrderCardComponent, order as unknown as Order, 'staff');
  expect(/store_pickup|Express/.exec(text)?.[0]).toBe(shown);
});

it('no longer says that the payment failed once staff have recorded another one', () => {
  const labels = [false, true].map(completed => {
    const payment = { completed, mode: null, details: null, status: 'failed' } as const;
    const order = { status: 'Confirmed', createdAt: new Date(), products: [], payment } as unknown as Order;
    return /payment_failed/.exec(textOf(OrderCardComponent, order, 'customer'))?.[0];
  });
  expect(labels).toEqual(['payment_failed', undefined]);
});
