import { TestBed } from '@angular/core/testing';
import type { Listed } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import { Bus, type Topic } from '../../../bus/bus.ts';
import type { Topics } from '../../../bus/topics.ts';
import { PhoneCamera } from '../../../platform/device/phone-camera.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';
import { UserService } from '../../../services/user/user.service.ts';
import ProfilePage from './profile.page.ts';

/** Texts stand for themselves: `SHARED.ok` reads "ok". */
const texts = new Proxy({}, { get: (_, key) => key });

const asha = { id: 'u1', name: 'Asha', phoneNo: '+919876543210', dP: 'asha.jpg' } as Listed<User>;

async function open(user: Listed<User> | undefined) {
  TestBed.configureTestingModule({
    providers: [
      { provide: LabelService, useValue: { labels: { PROFILE: texts, SHARED: texts } } },
      { provide: PhoneCamera, useValue: {} },
      { provide: UserService, useValue: {} },
    ],
  });
  const shared = TestBed.inject(SharedService);
  vi.spyOn(shared, 'presentLoading').mockResolvedValue();
  const alert = vi.spyOn(shared, 'presentAlert').mockResolvedValue();
  const bus = TestBed.inject(Bus);
  const fixture = TestBed.createComponent(ProfilePage);
  const page: HTMLElement = fixture.nativeElement;
  const drawn = async () => {
    await new Promise(resolve => setTimeout(resolve));
    await fixture.whenStable();
  };
  const hear = async <T extends Topic>(topic: T, ...args: Topics[T]) => {
    bus.publish(topic, ...args);
    await drawn();
  };
  await hear('user:publishUserInfo', user);
  const saved = vi.fn();
  bus.on('user:updateUserDetails', saved);
  return {
    page,
    hear,
    saved,
    told: () => alert.mock.lastCall?.[0],
    update: () => page.querySelector<HTMLIonButtonElement>('ion-footer ion-button')!,
    async type(field: 'name' | 'email', text: string) {
      const input = page.querySelector<HTMLIonInputElement>(`ion-input[name=${field}]`)!;
      input.value = text;
      input.dispatchEvent(new CustomEvent('ionInput', { bubbles: true }));
      await drawn();
    },
    async press(button: HTMLElement) {
      button.click();
      await drawn();
    },
  };
}

it('saves what was edited, once something was', async () => {
  const profile = await open({ ...asha, name: 'user' });
  expect(profile.page.querySelector('h1')?.textContent).toBe(''); // nobody is called "user"
  expect(profile.update().disabled).toBe(true);

  await profile.type('email', ' asha@example.info ');
  expect(profile.update().disabled).toBe(false);
  await profile.press(profile.update());
  expect(profile.told()).toBe('enter_valid_email');
  expect(profile.saved).not.toHaveBeenCalled();

  await profile.type('email', ' asha@example.com ');
  await profile.press(profile.update());
  expect(profile.saved).toHaveBeenCalledWith('', 'asha@example.com', '', undefined);

  await profile.type('email', '');
  expect(profile.update().disabled).toBe(true); // neither name nor address
});

it.each<[Topic, Topics[Topic], string]>([
  ['user:updateUserDetailsSuccess', [], 'image_updated_msg'],
  ['requestFailed', ['user:updateUserDetails'], 'some_issue_msg'],
  ['user:uploadProdilePicSuccess', ['new.jpg'], 'image_uploaded_msg'],
  ['user:uploadProdilePicFailure', [], 'some_issue_msg'],
])('says how it went: %s', async (topic, args, told) => {
  const profile = await open(asha);
  await profile.hear(topic, ...args);
  expect(profile.told()).toBe(told);
  const picture = topic === 'user:uploadProdilePicSuccess' ? 'new.jpg' : 'asha.jpg';
  expect(profile.page.querySelector('header img')?.getAttribute('src')).toBe(picture);
});

it('offers to try again when there is no record to show', async () => {
  const profile = await open(undefined);
  const retry = profile.page.querySelector<HTMLElement>('app-empty-state ion-button')!;
  await profile.press(retry);
  expect(profile.page.querySelector('ion-spinner')).toBeTruthy();
  await profile.hear('user:publishUserInfo', asha);
  expect(profile.page.querySelector('h1')?.textContent).toBe('Asha');
});
