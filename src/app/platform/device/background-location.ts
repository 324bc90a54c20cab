import { inject, Service } from '@angular/core';
import type { BackgroundGeolocationPlugin } from '@capgo/background-geolocation';
import { Capacitor, registerPlugin } from '@capacitor/core';
import type { LatLng } from '#domain/places/geocoding';
import { ErrorLog } from '../log/error-log.ts';

const DISTANCE_FILTER_METERS = 30;

const BackgroundGeolocation = registerPlugin<BackgroundGeolocationPlugin>('BackgroundGeolocation');

/** Follows a phone's position while the app is in the background. Does nothing in a browser. */
@Service()
export class BackgroundLocation {
  private readonly errors = inject(ErrorLog);

  /** Android shows `notification` for as long as the watch lasts. Returns the function that ends it. */
  watch(notification: { title: string; message: string }, onMove: (position: LatLng) => void): () => void {
    if (!Capacitor.isNativePlatform()) return () => undefined;
    const options = {
      backgroundTitle: notification.title,
      backgroundMessage: notification.message,
      distanceFilter: DISTANCE_FILTER_METERS,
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
}
