import { inject, Service } from '@angular/core';
import { ConfigService } from '../config/config.service.ts';
import { DeviceDescription } from '../device/device-info.ts';
import { CONNECT_TRACKER } from './tracker.ts';

/** Tells the shop's maintainers what failed on people's phones. */
@Service()
export class LogglyService {
  private readonly device = inject(DeviceDescription);
  private readonly tracker = this.connect();

  /** Takes whatever was thrown, or handed back by the phone. */
  log(error: unknown): void {
    const { message, stack, location = '' } = Object(error) as Error & { location?: string };
    void this.device.info.then(deviceInfo => this.tracker?.push({ message, stack, deviceInfo, location }));
  }

  removeSpace(text: string): string {
    return text.replace(/\s/g, '_').toLowerCase();
  }

  private connect() {
    const { LOGGLY_API_KEY, storeName } = inject(ConfigService).environment;
    return inject(CONNECT_TRACKER)({
      token: LOGGLY_API_KEY,
      uncaughtErrors: true,
      tag: this.removeSpace(storeName),
    });
  }
}
