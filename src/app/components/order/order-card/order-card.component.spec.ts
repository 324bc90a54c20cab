import { TestBed } from '@angular/core/testing';
import type { Order } from '#domain/order/order';
import { OrderPaymentInfoComponent } from '../order-payment-info/order-payment-info.component.ts';
import { OrderCardComponent } from './order-card.component.ts';

it.each([
  ['only once the cash of its purchase has been collected', 'cash', { purchaseOrderId: 'p1' }, false],
  ['when that cash has been collected', 'cash', { purchaseOrderId: 'p1', funded: 30 }, true],
  ['when its purchase was paid online', 'paytm', { purchaseOrderId: 'p1', funded: 29.99 }, true],
])('shows a subscription delivery as paid %s', (_, mode, subscription, isPaid) => {
  const order = {
    ...{ orderId: 57, orderType: 'subscription', subscription, status: 'Confirmed', createdAt: new Date() },
    ...{ products: [{ name: 'Milk' }], address: { name: 'Asha' }, totalAmountToPaid: 30 },
    payment: { completed: true, mode, details: null, status: 'completed' },
  } as unknown as Order;
  const texts = [OrderCardComponent, OrderPaymentInfoComponent].map(component => {
    const fixture = TestBed.createComponent<unknown>(component);
    fixture.componentRef.setInput('order', order);
    fixture.componentRef.setInput('audience', 'staff');
    fixture.detectChanges();
    return (fixture.nativeElement as HTMLElement).textContent;
  });
  expect(texts.map(text => /payment_(un)?paid|paid_using|will_pay/.exec(text)?.[0])).toEqual(
    isPaid ? ['payment_paid', 'paid_using'] : [undefined, undefined],
  );
});
