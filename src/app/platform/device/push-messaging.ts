import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { PushNotifications } from '@capacitor/push-notifications';
import type { BannerLink } from '#domain/links/banner-link';
import { SANDBOX_TAP_PARAMETER } from '#domain/links/sandbox-tap';
import { Functions } from '../cloud/functions.ts';
import { LocalStore } from '../storage/local-store.ts';

/** Push notifications on this device. A browser has them only in sandbox mode, where they appear in the outbox. */
@Service()
export class PushMessaging {
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);
  /** Read at start-up, before the first navigation replaces the URL. */
  private readonly sandboxTap = new URLSearchParams(location.search).get(SANDBOX_TAP_PARAMETER);
  private registration: Promise<string> | undefined;
  /** The Android app is built without the plugin if it has no Firebase account, because it would crash. */
  private readonly isAvailable =
    !Capacitor.isNativePlatform() || Capacitor.isPluginAvailable('PushNotifications');

  /** Returns the signed-in user's push token for this device, or undefined if it cannot receive notifications. */
  async token(): Promise<string | undefined> {
    if (!this.isAvailable) return undefined;
    const token = await (Capacitor.isNativePlatform() ? this.nativeToken() : this.sandboxToken());
    if (token) await this.store.set('pushToken', token);
    return token;
  }

  /** Asks the user unless they have already decided. Resolves to whether notifications are allowed. */
  async requestPermission(): Promise<boolean> {
    if (!this.isAvailable) return false;
    if (!Capacitor.isNativePlatform()) return true;
    const { receive } = await PushNotifications.checkPermissions();
    if (!receive.startsWith('prompt')) return receive === 'granted';
    return (await PushNotifications.requestPermissions()).receive === 'granted';
  }

  /** Calls the handler with the link of each tapped notification, including the one that launched the app. */
  async onTap(handler: (link: BannerLink) => void): Promise<void> {
    if (Capacitor.isNativePlatform()) {
      await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => {
        const link = parseLink((notification.data as { link?: string } | undefined)?.link);
        if (link) handler(link);
      });
      return;
    }
    // Anyone can craft a URL, so it may open only the screens of message notifications.
    const link = parseLink(this.sandboxTap);
    if (link?.type.endsWith('Msg')) handler(link);
  }

  private async nativeToken(): Promise<string> {
    try {
      return await (this.registration ??= register());
    } catch (error) {
      this.registration = undefined; // retry at the next sign-in, when the network may be back
      throw error;
    }
  }

  private async sandboxToken(): Promise<string | undefined> {
    return (await this.functions.call('push-getSandboxToken')) ?? undefined;
  }
}

function parseLink(json: string | null | undefined): BannerLink | undefined {
  try {
    const link = JSON.parse(json ?? '') as Partial<BannerLink> | null;
    return typeof link?.type === 'string' ? (link as BannerLink) : undefined;
  } catch {
    return undefined;
  }
}

function register(): Promise<string> {
  return new Promise((resolve, reject) => {
    void PushNotifications.addListener('registration', ({ value }) => resolve(value));
    void PushNotifications.addListener('registrationError', ({ error }) => reject(new Error(error)));
    PushNotifications.register().catch(reject);
  });
}
