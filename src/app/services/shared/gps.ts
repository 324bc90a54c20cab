import { inject, Service } from '@angular/core';
import { NativeApp } from '#app/platform/device/native-app';
import { DeviceLocation } from '#app/platform/device/device-location';

/** With a plain check, whether the permission is held; else how asking for it went. */
type GpsAnswer = boolean | 'success' | 'failure';

/** May the app know where the phone is? Only Android is asked beforehand. */
@Service()
export class Gps {
  private readonly app = inject(NativeApp);
  private readonly position = inject(DeviceLocation);

  /** "success" when the app may read the position. */
  async gps(): Promise<'success' | 'failure'> {
    if (!this.app.isAndroid) return 'success';
    return (await this.checkGPSPermission({ requestPermission: false })) === true ? 'success' : 'failure';
  }

  /** Only asks the person when `requestPermission` is set. */
  async checkGPSPermission({ requestPermission }: { requestPermission: boolean }): Promise<GpsAnswer> {
    try {
      const isAllowed = await this.position.isAllowed();
      if (!requestPermission) return isAllowed;
      return await (isAllowed ? this.askToTurnOnGPS() : this.requestGPSPermission());
    } catch {
      return 'failure';
    }
  }

  async requestGPSPermission(): Promise<GpsAnswer> {
    try {
      await this.position.askPermission();
    } catch {
      return 'failure';
    }
    return this.askToTurnOnGPS();
  }

  async askToTurnOnGPS(): Promise<GpsAnswer> {
    return this.position.read().then(
      () => 'success',
      () => 'failure',
    );
  }
}
