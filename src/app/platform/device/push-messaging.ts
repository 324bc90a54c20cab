import { inject, Service } from '@angular/core';
import type { FirebaseMessagingPlugin } from '@capacitor-firebase/messaging';
import { Capacitor, registerPlugin } from '@capacitor/core';
import type { BannerLink } from '#domain/links/banner-link';
import { SANDBOX_TAP_PARAMETER } from '#domain/links/sandbox-tap';
import { Functions } from '../cloud/functions.ts';
import { LocalStore } from '../storage/local-store.ts';

// Imported as a type only: the package's own registration would bundle Firebase's web SDK.
const FirebaseMessaging = registerPlugin<FirebaseMessagingPlugin>('FirebaseMessaging');

/** Push notifications on this device. A browser has them only in sandbox mode, where they appear in the outbox. */
@Service()
export class PushMessaging {
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);
  /** Read at start-up, before the first navigation replaces the URL. */
  private readonly sandboxTap = new URLSearchParams(location.search).get(SANDBOX_TAP_PARAMETER);
  private registration: Promise<string> | undefined;
  /** An app without an account at Firebase is built without the plugin. */
  private readonly isAvailable =
    !Capacitor.isNativePlatform() || Capacitor.isPluginAvailable('FirebaseMessaging');

  /** Returns the signed-in user's push token for this device, or undefined if it cannot receive notifications. */
  async token(): Promise<string | undefined> {
    if (!this.isAvailable) return undefined;
    const token = await (Capacitor.isNativePlatform()
      ? (this.registration ??= register())
      : this.sandboxToken());
    if (token) await this.store.set('pushToken', token);
    return token;
  }

  /** Asks the user unless they have already decided. Resolves to whether notifications are allowed. */
  async requestPermission(): Promise<boolean> {
    if (!this.isAvailable) return false;
    if (!Capacitor.isNativePlatform()) return true;
    const { receive } = await FirebaseMessaging.checkPermissions();
    if (!receive.startsWith('prompt')) return receive === 'granted';
    return (await FirebaseMessaging.requestPermissions()).receive === 'granted';
  }

  /** Calls the handler with the link of each tapped notification, including the one that launched the app. */
  async onTap(handler: (link: BannerLink) => void): Promise<void> {
    if (!this.isAvailable) return;
    if (Capacitor.isNativePlatform()) {
      await FirebaseMessaging.addListener('notificationActionPerformed', ({ notification }) => {
        const link = parseLink((notification.data as { link?: string } | undefined)?.link);
        if (link) handler(link);
      });
      return;
    }
    // Anyone can craft a URL, so it may open only the screens of message notifications.
    const link = parseLink(this.sandboxTap);
    if (link?.type.endsWith('Msg')) handler(link);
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

/** Resolves once the device has a token, which may take until the network is back. */
function register(): Promise<string> {
  return new Promise(resolve => {
    void FirebaseMessaging.addListener('tokenReceived', ({ token }) => resolve(token));
    // Fails on an iPhone while Apple's token is missing. Firebase then goes on by itself, and reports its token.
    FirebaseMessaging.getToken().then(
      ({ token }) => resolve(token),
      error => console.warn('The device has no push token yet:', error),
    );
  });
}
