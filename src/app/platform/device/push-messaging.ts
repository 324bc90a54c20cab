import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { PushNotifications } from '@capacitor/push-notifications';
import { LocalStore } from '../storage/local-store.ts';

/** Messages that reach the phone while the app is closed. A browser has none. */
@Service()
export class PushMessaging {
  private readonly store = inject(LocalStore);
  private registration: Promise<string> | undefined;

  /** Names this phone to the shop's push service; undefined where there is none. */
  async token(): Promise<string | undefined> {
    if (!Capacitor.isNativePlatform()) return undefined;
    this.registration ??= register();
    try {
      const token = await this.registration;
      await this.store.set('pushToken', token);
      return token;
    } catch (error) {
      this.registration = undefined; // the next sign-in may have a network
      throw error;
    }
  }
}

function register(): Promise<string> {
  return new Promise((registered, failed) => {
    void PushNotifications.addListener('registration', ({ value }) => registered(value));
    void PushNotifications.addListener('registrationError', ({ error }) => failed(new Error(error)));
    PushNotifications.register().catch(failed);
  });
}
