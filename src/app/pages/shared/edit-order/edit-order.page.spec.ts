import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { ErrorCode } from '#domain/cloud/protocol';
import type { Order } from '#domain/order/order';
import { openScreen } from '#app/pages/testing/open-screen';
import { Functions } from '#app/platform/cloud/functions';
import { Dialogs } from '#app/services/dialogs/dialogs';
import EditOrderPage from './edit-order.page.ts';

it('asks before it takes the last item out of an order, which cancels it', async () => {
  const call = vi.fn(() => Promise.resolve({}));
  const line = { name: 'Bread', price: 40, quantity: 1 };
  const { find, press } = await openScreen(EditOrderPage, {
    inputs: { order: { orderId: 7, products: [line, line], unavailable: { 0: 1 } } as unknown as Order },
    providers: [{ provide: Functions, useValue: { call } }],
  });
  const ask = vi.spyOn(TestBed.inject(Dialogs), 'presentAlertConfirm').mockResolvedValue(false);
  await press('ion-footer ion-button');
  expect([ask.mock.calls.length, call.mock.calls.length]).toEqual([0, 1]);
  (find('app-order-line:last-of-type button:last-of-type') as HTMLElement).click();
  await press('ion-footer ion-button');
  expect([ask.mock.calls.length, call.mock.calls.length]).toEqual([1, 1]);
});

it.each<[ErrorCode, boolean]>([
  ['conflict', true],
  ['not-found', true],
  ['unavailable', false],
])('after the error "%s", says that the order has changed and closes: %s', async (code, closes) => {
  const call = () => Promise.reject(new ApiError(code));
  const { press, navigateRoot } = await openScreen(EditOrderPage, {
    inputs: { order: { orderId: 7, products: [] } },
    providers: [{ provide: Functions, useValue: { call } }],
  });
  const explain = vi.spyOn(TestBed.inject(Dialogs), 'presentFinalResult').mockResolvedValue();
  await press('ion-footer ion-button');
  expect([explain.mock.calls.length > 0, navigateRoot.mock.calls.length > 0]).toEqual([closes, closes]);
});
