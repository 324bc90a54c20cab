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

/** Information about the device. Loaded once, since it does not change while the app runs. */
@Service()
export class DeviceDescription {
  readonly info: Promise<DeviceInfo> = loadDeviceInfo();
}

async function loadDeviceInfo(): Promise<DeviceInfo> {
  const [{ identifier }, device] = await Promise.all([Device.getId(), Device.getInfo()]);
  return {
    model: device.model,
    bridgeVersion: device.webViewVersion,
    platform: device.platform,
    uuid: identifier,
    version: device.osVersion,
    manufacturer: device.manufacturer,
    isVirtual: device.isVirtual,
    serial: '', // no longer available to apps
  };
}
