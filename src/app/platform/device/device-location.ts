import { Service } from '@angular/core';
import { Geolocation } from '@capacitor/geolocation';

/** Where the phone is. Browsers and iOS ask for their permission when the position is read. */
@Service()
export class DeviceLocation {
  async isAllowed(): Promise<boolean> {
    return (await Geolocation.checkPermissions()).coarseLocation === 'granted';
  }

  /** Done when the person has answered, whatever the answer was. */
  async askPermission(): Promise<void> {
    await Geolocation.requestPermissions({ permissions: ['coarseLocation'] });
  }

  /** Android offers to switch location on when it is off. */
  async read(): Promise<{ lat: number; lng: number }> {
    const { coords } = await Geolocation.getCurrentPosition({ enableHighAccuracy: true });
    return { lat: coords.latitude, lng: coords.longitude };
  }
}
