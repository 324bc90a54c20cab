import type { WithId } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import type { ReferralSettings } from '#domain/wallet/referral-settings';
import { openScreen } from '#app/pages/testing/open-screen';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { SharedLinks } from '#app/services/shared/shared-links';
import UserReferralPage from './user-referral.page.ts';

async function open(fields: Partial<ReferralSettings> = {}, canEarn = true) {
  const links = {
    ...{ generateReferralLinkForSingleUser: vi.fn(), socialShare: vi.fn() },
    canEarnReferralReward: async () => canEarn,
  };
  const screen = await openScreen(UserReferralPage, {
    environment: { storeName: 'Market', appSharingImg: '' },
    providers: [
      { provide: SharedLinks, useValue: links },
      { provide: BACKEND_URL, useValue: 'https://shop.example' },
    ],
  });
  await screen.emit('user:publishUserInfo', { id: 'asha' } as WithId<User>);
  const settings = { active: true, friendCashback: 50, referrerCashback: 75, cashbackCount: 1, ...fields };
  await screen.emit('referral:publishReferralSettings', settings);
  return { ...screen, ...links };
}

it.each([
  [{}, 'USER_REFERRAL.share_and_earn_txt'],
  [{ referrerCashbackType: 'percentage' }, 'USER_REFERRAL.share_and_earn_txt_percent'],
  [{ referrerCashbackType: 'points' }, undefined],
  [{ active: false }, undefined],
])('describes the earnings of %o with %s', async (fields, label) => {
  const { page } = await open(fields as Partial<ReferralSettings>);
  expect(page.querySelector('.earnings')?.textContent).toBe(label);
});

it("promises only the friend's cashback to a user who has been rewarded for as many friends as the shop allows", async () => {
  const { page } = await open({}, false);
  expect(page.querySelector('.earnings')?.textContent).toBe('USER_REFERRAL.share_txt');
});

it('creates the link at the first share that succeeds', async () => {
  const { press, find, notified, socialShare, generateReferralLinkForSingleUser: generate } = await open();
  generate.mockResolvedValueOnce({ status: false, referralLink: '' });
  await press('ion-footer ion-button');
  expect(notified).toHaveBeenCalledExactlyOnceWith('app_sharing_error');
  expect(socialShare).not.toHaveBeenCalled();

  generate.mockResolvedValueOnce({ status: true, referralLink: '/invite/asha/' });
  await press('ion-footer ion-button');
  await press('ion-footer ion-button');
  const link = 'https://shop.example/invite/asha/';
  expect(generate).toHaveBeenCalledTimes(2);
  expect(find('.link b').textContent).toBe(link);
  expect(socialShare).toHaveBeenLastCalledWith(
    'USER_REFERRAL.hey_msg',
    'USER_REFERRAL.refer_subject',
    undefined,
    link,
    'all',
  );
});
