import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import { Documents } from '#app/platform/cloud/documents';
import { Identity } from '#app/platform/cloud/identity';
import { DeviceDescription } from '#app/platform/device/device-info';
import { NativeApp } from '#app/platform/device/native-app';
import { PushMessaging } from '#app/platform/device/push-messaging';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Registers the user's device with the server: metadata, language and push token. */
@Service()
export class DeviceRegistration {
  private readonly app = inject(NativeApp);
  private readonly device = inject(DeviceDescription);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly identity = inject(Identity);
  private readonly labels = inject(LabelService);
  private readonly push = inject(PushMessaging);
  private readonly store = inject(LocalStore);

  /** Fire and forget: failures are harmless and ignored. */
  saveMetaData(uid: string): void {
    const lastAccessAt = new Date();
    const ignore = () => undefined;
    const { language } = this.labels;
    this.documents.update(`users/${uid}`, { lastAccessAt, ...(language && { language }) }).catch(ignore);
    this.documents.set(`users/${uid}/analytics/access/data/app`, { lastAccessAt }).catch(ignore);
    Promise.all([this.app.version(), this.device.info])
      .then(([appVersion, device]) => this.documents.set(`userMetaData/${uid}`, { appVersion, device }))
      .catch(ignore);
  }

  /** Adds this device's push token to the tokens of the user's other devices. */
  pushFCMToken(uid: string, { deviceTokens = [] }: Pick<User, 'deviceTokens'>): Promise<void> {
    return this.errors.guard('auth-service:pushFCMToken', async () => {
      const token = await this.push.token();
      if (token && !deviceTokens.includes(token))
        await this.documents.update(`users/${uid}`, { deviceTokens: fieldOp.arrayUnion(token) });
    });
  }

  /** Unregisters the push token, so the next user does not receive the previous user's notifications. */
  dropPushToken(): Promise<void> {
    return this.errors.guard('auth-service:dropPushToken', async () => {
      const token = await this.store.get('pushToken');
      if (!token) return;
      await this.identity.forgetDevice(token);
      await this.store.remove('pushToken');
    });
  }
}
