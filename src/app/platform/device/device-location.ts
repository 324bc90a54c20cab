import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Geolocation } from '@capacitor/geolocation';

/** The device's geolocation. Browsers and iOS prompt for permission when the position is read. */
@Service()
export class DeviceLocation {
  async isAllowed(): Promise<boolean> {
    return (await Geolocation.checkPermissions()).coarseLocation === 'granted';
  }

  /** Whether the phone no longer asks the user, because they have refused for good. Only its settings can change that. */
  async isRefusedForGood(): Promise<boolean> {
    if (!Capacitor.isNativePlatform()) return false;
    // Android cannot tell while location is switched off.
    const { coarseLocation } = await Geolocation.checkPermissions().catch(() => ({
      coarseLocation: 'prompt',
    }));
    return coarseLocation === 'denied';
  }

  /** Resolves when the user has responded, whether or not permission was granted. */
  async requestPermission(): Promise<void> {
    await Geolocation.requestPermissions({ permissions: ['coarseLocation'] });
  }

  /** Android offers to switch location on when it is off. */
  async read(): Promise<{ lat: number; lng: number }> {
    const { coords } = await Geolocation.getCurrentPosition({ enableHighAccuracy: true });
    return { lat: coords.latitude, lng: coords.longitude };
  }
}
