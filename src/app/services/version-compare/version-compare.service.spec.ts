import { TestBed } from '@angular/core/testing';
import type { AppSettings } from '#domain/settings/shop-documents';
import { Bus } from '#app/bus/bus';
import { Documents } from '#app/platform/cloud/documents';
import { NativeApp } from '#app/platform/device/native-app';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { VersionCompareService } from './version-compare.service.ts';

const links = { appPackageName: 'com.example', appStoreUrl: 'https://apps.example/app/id123' };

it.each<[platform: string, Partial<AppSettings>, storeId: string, needsUpdate: boolean]>([
  ['android', { appVersion: '2.0.0' }, 'com.example', false],
  ['android', { appVersion: '1.0.8', forceUpdate: true }, 'com.example', false],
  ['ios', { appVersion: '1.0.7', forceUpdate: true }, 'id123', true],
  ['web', { appVersion: '2.0.0', forceUpdate: true }, '', false],
])(
  'checks version 1.0.8 on %s against %o',
  async (platform, settings, appPackageName, newUpdateAvailable) => {
    const stored: Record<string, unknown> = {};
    const app = {
      isAndroid: platform === 'android',
      isIos: platform === 'ios',
      isInstalled: platform !== 'web',
      version: async () => '1.0.8',
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: NativeApp, useValue: app },
        { provide: Documents, useValue: { read: async () => ({ ...links, ...settings }) } },
        { provide: ErrorLog, useValue: { log: vi.fn() } },
        { provide: LocalStore, useValue: { set: (key: string, value: unknown) => (stored[key] = value) } },
      ],
    });
    TestBed.inject(VersionCompareService).initializeSubscriptions();
    TestBed.inject(Bus).publish('version-compare:versionCompare');
    await vi.waitFor(() => expect(stored).toMatchObject({ appPackageName, newUpdateAvailable }));
  },
);
