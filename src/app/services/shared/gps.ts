import { inject, Service } from '@angular/core';
import { NativeApp } from '#app/platform/device/native-app';
import { DeviceLocation } from '#app/platform/device/device-location';

/** A boolean when the permission is only checked; "success" or "failure" when it is requested. */
type GpsResult = boolean | 'success' | 'failure';

/** Checks and requests the location permission. Only Android needs a check in advance. */
@Service()
export class Gps {
  private readonly app = inject(NativeApp);
  private readonly position = inject(DeviceLocation);

  /** Returns "success" if the app can read the device location. */
  async gps(): Promise<'success' | 'failure'> {
    if (!this.app.isAndroid) return 'success';
    return (await this.checkGPSPermission({ requestPermission: false })) === true ? 'success' : 'failure';
  }

  /** Prompts the user only if `requestPermission` is set. */
  async checkGPSPermission({ requestPermission }: { requestPermission: boolean }): Promise<GpsResult> {
    try {
      const isAllowed = await this.position.isAllowed();
      if (!requestPermission) return isAllowed;
      return await (isAllowed ? this.askToTurnOnGPS() : this.requestGPSPermission());
    } catch {
      // Location is switched off. Reading the position makes Android offer to switch it on.
      return requestPermission ? this.askToTurnOnGPS() : 'failure';
    }
  }

  async requestGPSPermission(): Promise<GpsResult> {
    try {
      await this.position.requestPermission();
    } catch {
      return 'failure';
    }
    return this.askToTurnOnGPS();
  }

  async askToTurnOnGPS(): Promise<GpsResult> {
    return this.position.read().then(
      () => 'success',
      () => 'failure',
    );
  }
}
