import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { PushNotifications } from '@capacitor/push-notifications';
import { LocalStore } from '../storage/local-store.ts';

/** Registers the device for push notifications. Not available in a browser. */
@Service()
export class PushMessaging {
  private readonly store = inject(LocalStore);
  private registration: Promise<string> | undefined;

  /** Returns the device's push token, or undefined in a browser. */
  async token(): Promise<string | undefined> {
    if (!Capacitor.isNativePlatform()) return undefined;
    this.registration ??= register();
    try {
      const token = await this.registration;
      await this.store.set('pushToken', token);
      return token;
    } catch (error) {
      this.registration = undefined; // retry at the next sign-in, when the network may be back
      throw error;
    }
  }
}

function register(): Promise<string> {
  return new Promise((resolve, reject) => {
    void PushNotifications.addListener('registration', ({ value }) => resolve(value));
    void PushNotifications.addListener('registrationError', ({ error }) => reject(new Error(error)));
    PushNotifications.register().catch(reject);
  });
}
