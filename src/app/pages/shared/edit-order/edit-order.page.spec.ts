import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { ErrorCode } from '#domain/cloud/protocol';
import { openScreen } from '#app/pages/testing/open-screen';
import { Functions } from '#app/platform/cloud/functions';
import { Dialogs } from '#app/services/dialogs/dialogs';
import EditOrderPage from './edit-order.page.ts';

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
