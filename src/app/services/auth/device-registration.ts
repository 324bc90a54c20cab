import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import { Documents } from '#app/platform/cloud/documents';
import { Identity } from '#app/platform/cloud/identity';
import { DeviceDescription } from '#app/platform/device/device-info';
import { NativeApp } from '#app/platform/device/native-app';
import { PushMessaging } from '#app/platform/device/push-messaging';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** What the shop knows of the phone that a person uses. */
@Service()
export class DeviceRegistration {
  private readonly app = inject(NativeApp);
  private readonly device = inject(DeviceDescription);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly identity = inject(Identity);
  private readonly push = inject(PushMessaging);
  private readonly store = inject(LocalStore);

  /** Nobody waits for it, and a miss does no harm. */
  saveMetaData(uid: string): void {
    const lastAccessAt = new Date();
    const ignore = () => undefined;
    this.documents.update(`users/${uid}`, { lastAccessAt }).catch(ignore);
    this.documents.set(`users/${uid}/analytics/access/data/app`, { lastAccessAt }).catch(ignore);
    Promise.all([this.app.version(), this.device.info])
      .then(([appVersion, device]) => this.documents.set(`userMetaData/${uid}`, { appVersion, device }))
      .catch(ignore);
  }

  /** The phone gets the person's messages from now on, beside their other phones. */
  pushFCMToken(uid: string, { deviceTokens = [] }: Pick<User, 'deviceTokens'>): Promise<void> {
    return this.errors.guard('auth-service:pushFCMToken', async () => {
      const token = await this.push.token();
      if (token && !deviceTokens.includes(token))
        await this.documents.update(`users/${uid}`, { deviceTokens: fieldOp.arrayUnion(token) });
    });
  }

  /** Messages to somebody who has left are not for the next person. */
  dropPushToken(): Promise<void> {
    return this.errors.guard('auth-service:dropPushToken', async () => {
      const token = await this.store.get('pushToken');
      if (!token) return;
      await this.identity.forgetDevice(token);
      await this.store.remove('pushToken');
    });
  }
}
