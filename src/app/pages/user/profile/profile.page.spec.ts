import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import type { Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { DeviceCamera } from '#app/platform/device/device-camera';
import { UserService } from '#app/services/user/user.service';
import { openScreen } from '../../testing/open-screen.ts';
import ProfilePage from './profile.page.ts';

const asha = { id: 'u1', name: 'Asha', phoneNo: '+919876543210', dP: 'asha.jpg' } as WithId<User>;
const email = 'ion-input[name=email]';
const update = 'ion-footer ion-button';

async function open(user: WithId<User> | undefined) {
  const profile = await openScreen(ProfilePage, {
    providers: [
      { provide: DeviceCamera, useValue: {} },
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

it.each<[Topic, Topics[Topic], string]>([
  ['user:uploadProdilePicSuccess', ['new.jpg'], 'image_uploaded_msg'],
  ['user:uploadProdilePicFailure', [], 'some_issue_msg'],
])('shows the result of %s', async (topic, args, message) => {
  const profile = await open(asha);
  await profile.emit(topic, ...args);
  expect(profile.notified).toHaveBeenLastCalledWith(message);
  const image = topic === 'user:uploadProdilePicSuccess' ? 'new.jpg' : 'asha.jpg';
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
  await profile.emit('user:publishUserInfo', asha);
  expect(profile.find('h1').textContent).toBe('Asha');
});
