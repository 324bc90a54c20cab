import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { UserService } from '#app/services/user/user.service';
import { openScreen } from '../../../testing/open-screen.ts';
import RateProductPage from './rate-product.page.ts';

async function open(isBought: boolean, isReviewed: boolean) {
  const screen = await openScreen(RateProductPage, {
    inputs: { parentProductId: 'tea', product: { prodName: 'Tea' } },
    providers: [{ provide: UserService, useValue: { getUserName: () => 'Asha' } }],
  });
  const presentFinalResult = vi.spyOn(TestBed.inject(Dialogs), 'presentFinalResult').mockResolvedValue();
  screen.answer('rating:checkProductBought', () => ({ isBought, isReviewed }));
  await screen.settled();
  return { ...screen, presentFinalResult };
}

it.each([
  ['product_cant_review', false, false],
  ['product_already_reviewed', true, true],
])('closes with the message "%s"', async (message, isBought, isReviewed) => {
  const { presentFinalResult, navigateRoot } = await open(isBought, isReviewed);
  expect(presentFinalResult.mock.calls).toEqual([[message, 'info']]);
  expect(navigateRoot).toHaveBeenCalledWith('tabs');
});

it('keeps the form after a failed save', async () => {
  const { answer, press, find, notified } = await open(true, false);
  answer('rating:submitRating', () => Promise.reject(new ApiError('unavailable')));
  await press('ion-footer ion-button');
  expect(notified.mock.calls).toEqual([['some_issue_msg']]);
  expect(find('app-rating')).not.toBeNull();
});
