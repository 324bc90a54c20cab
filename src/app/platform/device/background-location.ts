import { inject, Service } from '@angular/core';
import type { BackgroundGeolocationPlugin } from '@capgo/background-geolocation';
import { Capacitor, CapacitorHttp, registerPlugin } from '@capacitor/core';
import { endpoints } from '#domain/cloud/protocol';
import type { LatLng } from '#domain/places/geocoding';
import { BACKEND_URL } from '../cloud/backend-url.ts';
import { Identity } from '../cloud/identity.ts';
import { ErrorLog } from '../log/error-log.ts';

const BackgroundGeolocation = registerPlugin<BackgroundGeolocationPlugin>('BackgroundGeolocation');

/** Follows a phone's position while the app is in the background. Does nothing in a browser. */
@Service()
export class BackgroundLocation {
  private readonly backendUrl = inject(BACKEND_URL);
  private readonly errors = inject(ErrorLog);
  private readonly identity = inject(Identity);
  /** The app cannot request another one in the background, so the server accepts positions with it for a day. */
  private token = '';

  /** Android shows `notification` for as long as the watch lasts. Returns the function that ends it. */
  watch(notification: { title: string; message: string }, onMove: (position: LatLng) => void): () => void {
    if (!Capacitor.isNativePlatform()) return () => undefined;
    const options = {
      backgroundTitle: notification.title,
      backgroundMessage: notification.message,
      distanceFilter: 0, // an agent who waits at a door is not offline
      requestPermissions: true,
    };
    const started = this.errors.guard('background-location:watch', async () => {
      await BackgroundGeolocation.stop(); // it outlives a reload of the page
      await BackgroundGeolocation.start(options, (position, error) => {
        if (position) onMove({ lat: position.latitude, lng: position.longitude });
        else this.errors.log(error, 'background-location:watch');
      });
    });
    return () =>
      void this.errors.guard('background-location:stop', async () => {
        await started;
        await BackgroundGeolocation.stop();
      });
  }

  /** Opens the phone's settings for this app, where the user can allow it to use the location. */
  async openSettings(): Promise<void> {
    await this.errors.guard('background-location:openSettings', () => BackgroundGeolocation.openSettings());
  }

  /**
   * Sends the agent's position with the phone's own HTTP client while the app is in the background, where Android cuts
   * the web view's network after five minutes. Otherwise returns false, and the caller has to save the position.
   */
  async report(latitude: number, longitude: number): Promise<boolean> {
    if (!Capacitor.isNativePlatform()) return false;
    if (!document.hidden) {
      const keep = (token: string) => void (this.token = token);
      this.identity.token().then(keep, () => undefined); // the previous one may still be valid
      return false;
    }
    const { status } = await CapacitorHttp.post({
      url: this.backendUrl + endpoints.agentPosition,
      headers: { Authorization: `Bearer ${this.token}`, 'Content-Type': 'application/json' },
      data: { latitude, longitude },
    });
    if (status >= 400) throw new Error(`The position was rejected with status ${status}`);
    return true;
  }
}
