import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import { DeviceCamera } from '#app/platform/device/device-camera';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { UserService } from '#app/services/user/user.service';
import { openScreen } from '../../testing/open-screen.ts';
import ProfilePage from './profile.page.ts';

const asha = { id: 'u1', name: 'Asha', phoneNo: '+919876543210', dP: 'asha.jpg' } as WithId<User>;
const email = 'ion-input[name=email]';
const update = 'ion-footer ion-button';

async function open(user: WithId<User> | undefined) {
  const profile = await openScreen(ProfilePage, {
    providers: [
      { provide: DeviceCamera, useValue: { pickImage: async () => ['data:,'] } },
      { provide: UserService, useValue: {} },
    ],
  });
  await profile.emit('user:publishUserInfo', user);
  return profile;
}

it('enables saving after an edit and saves the edited values', async () => {
  const profile = await open({ ...asha, name: 'user' });
  expect(profile.find('h1').textContent).toBe(''); // "user" is the placeholder name
  expect(profile.find<HTMLIonButtonElement>(update).disabled).toBe(true);

  await profile.type(email, ' asha@example ');
  expect(profile.find<HTMLIonButtonElement>(update).disabled).toBe(false);
  await profile.press(update);
  expect(profile.find('app-field-error').textContent).toBe('enter_valid_email');

  await profile.type(email, ' asha@example.com ');
  await profile.press(update);
  const saved = ['user:updateUserDetails', '', 'asha@example.com', '', undefined];
  expect(profile.published.mock.calls).toEqual([['user:getUserInfo'], saved]);

  await profile.type(email, '');
  expect(profile.find<HTMLIonButtonElement>(update).disabled).toBe(true); // neither name nor address
});

it.each([
  ['image_uploaded_msg', 'new.jpg', async () => 'new.jpg'],
  ['some_issue_msg', 'asha.jpg', () => Promise.reject(new ApiError('unavailable'))],
])('shows "%s" and %s after an upload', async (message, image, handler) => {
  const profile = await open(asha);
  profile.answer('user:addUserImage', handler);
  vi.spyOn(TestBed.inject(ActionSheets), 'present').mockImplementation(async ({ buttons }) => {
    const gallery = buttons[1];
    if (typeof gallery === 'object') void gallery.handler?.();
  });
  await profile.press('header button');
  await profile.settled();
  expect(profile.notified.mock.calls).toEqual([[message]]);
  expect(profile.find('header img').getAttribute('src')).toBe(image);
});

it.each([
  ['image_updated_msg', async () => undefined],
  ['some_issue_msg', () => Promise.reject(new ApiError('unavailable'))],
])('shows "%s" after an update', async (message, handler) => {
  const profile = await open(asha);
  profile.answer('user:updateUserDetails', handler);
  await profile.type(email, 'asha@example.com');
  await profile.press(update);
  expect(profile.notified.mock.calls).toEqual([[message]]);
});

it('offers a retry when the user record is missing', async () => {
  const profile = await open(undefined);
  await profile.press('app-empty-state ion-button');
  expect(profile.find('ion-spinner')).toBeTruthy();
  expect(profile.find('app-page-header')).toBeTruthy(); // with the menu button, to leave the page while it loads
  await profile.emit('user:publishUserInfo', asha);
  expect(profile.find('h1').textContent).toBe('Asha');
});
