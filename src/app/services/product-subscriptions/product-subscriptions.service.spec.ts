import { TestBed } from '@angular/core/testing';
import { Bus } from '#app/bus/bus';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '../dialogs/dialogs.ts';
import { GatewayCheckout } from '../payment/gateway-checkout.ts';
import { ProductSubscriptionsService } from './product-subscriptions.service.ts';

it('lists the next delivery on the day on which it comes after the shop has changed its delivery days', async () => {
  const mondays = { ordersAt: ['2027-01-11', '2027-01-18'], orderCreated: 0, qtyPerDay: 1 };
  const delivery = { isDeliverySchedule: true, deliveryDays: ['Tuesday'] };
  const documents = { list: async () => [mondays], read: async () => delivery };
  TestBed.configureTestingModule({
    providers: [
      { provide: Documents, useValue: documents },
      ...[Dialogs, Functions, GatewayCheckout, LabelService].map(provide => ({ provide, useValue: {} })),
    ],
  });
  TestBed.inject(ProductSubscriptionsService).initializeSubscriptions();
  const listed = vi.fn();
  TestBed.runInInjectionContext(() => serviceBus('test')).on(
    'product-subscriptions:publishSubscriptions',
    listed,
  );
  TestBed.inject(Bus).publish('product-subscriptions:getSubscriptions');
  await vi.waitFor(() =>
    expect(listed).toHaveBeenCalledWith([{ ...mondays, ordersAt: ['2027-01-12', '2027-01-18'] }]),
  );
});
