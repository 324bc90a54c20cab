import { TestBed } from '@angular/core/testing';
import type { Provider } from '#domain/cloud/protocol';
import { ConfigService } from '../config/config.service.ts';
import { NativeApp } from '../device/native-app.ts';
import { Providers } from './providers.ts';

const accounts = { webClientId: 'web', facebook: { appId: '1' }, apple: { clientId: 'app' } };

it.each<[platform: string, settings: object, Provider[]]>([
  ['ios', { ...accounts, iosClientId: 'ios' }, ['google', 'facebook', 'apple']],
  ['ios', accounts, ['facebook', 'apple']],
  ['android', accounts, ['google', 'facebook']],
  ['web', accounts, []],
])('on %s with %o, signs in with %j', (platform, settings, expected) => {
  const environment = { webClientId: '', iosClientId: '', ...settings };
  const app = { isInstalled: platform !== 'web', isIos: platform === 'ios' };
  TestBed.configureTestingModule({
    providers: [
      { provide: ConfigService, useValue: { environment } },
      { provide: NativeApp, useValue: app },
    ],
  });
  const providers = TestBed.inject(Providers);
  const all: Provider[] = ['google', 'facebook', 'apple'];
  expect(all.filter(name => providers.hasNativeSignIn(name))).toEqual(expected);
});
