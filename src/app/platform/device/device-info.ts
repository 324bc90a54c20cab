import { Service } from '@angular/core';
import { Device } from '@capacitor/device';

export interface DeviceInfo {
  model: string;
  bridgeVersion: string;
  platform: string;
  uuid: string;
  version: string;
  manufacturer: string;
  isVirtual: boolean;
  serial: string;
}

/** What kind of phone this is. It doesn't change while the app runs, so it is asked once. */
@Service()
export class DeviceDescription {
  readonly info: Promise<DeviceInfo> = describe();
}

async function describe(): Promise<DeviceInfo> {
  const [{ identifier }, device] = await Promise.all([Device.getId(), Device.getInfo()]);
  return {
    model: device.model,
    bridgeVersion: device.webViewVersion,
    platform: device.platform,
    uuid: identifier,
    version: device.osVersion,
    manufacturer: device.manufacturer,
    isVirtual: device.isVirtual,
    serial: '', // phones no longer tell it to apps
  };
}
