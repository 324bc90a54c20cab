import { getDebugNode } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { openScreen } from '#app/pages/testing/open-screen';
import { PaymentOptions } from '#app/services/payment/payment-options';
import AutoConfirmPaymentPage from './auto-confirm-payment.page.ts';

const orderFor = (totalAmountToPaid: number) => ({
  ...{ status: 'Pending', products: [{ name: 'Tea', price: 100, quantity: 1 }], storePickupObj: {} },
  ...{ totalAmountToPaid, totalMrp: 100, defaultGst: 0, deliveryGstObj: { value: 0, total: 0 } },
});

it('shows the order that is to be paid now, although the page is still open with an earlier one', async () => {
  const load = async () => ({ info: { isCod: true }, wallet: {}, gateways: {} });
  const watchBalances = (_: string, onUpdate: (balances: object) => void) => {
    onUpdate({});
    return { stop: () => undefined };
  };
  const { page, find, settled } = await openScreen(AutoConfirmPaymentPage, {
    state: { orderData: orderFor(140) },
    providers: [{ provide: PaymentOptions, useValue: { load, watchBalances } }],
  });
  const navigation = vi.spyOn(TestBed.inject(Router), 'currentNavigation');
  const enter = async (state?: object) => {
    navigation.mockReturnValue((state ? { extras: { state } } : null) as never);
    (getDebugNode(page)!.componentInstance as AutoConfirmPaymentPage).ionViewWillEnter();
    await settled();
  };
  expect(find('app-price-details').textContent).toContain('$140.00');
  expect(find('app-payment-form').textContent).toContain('cash_on_delivery');
  await enter({ orderData: orderFor(240), isCodAvailableForCoupon: false });
  expect(find('app-price-details').textContent).toContain('$240.00');
  history.replaceState({ navigationId: 3 }, ''); // all that is left of the state when the customer goes back
  await enter();
  expect(find('app-price-details').textContent).toContain('$240.00');
  expect(find('app-payment-form').textContent).not.toContain('cash_on_delivery');
});
