import { inject, Service } from '@angular/core';
import { ConfigService } from '../config/config.service.ts';
import { DeviceDescription } from '../device/device-info.ts';
import { CONNECT_TRACKER } from './tracker.ts';

/** Reports client errors to the remote logging service. */
@Service()
export class LogglyService {
  private readonly device = inject(DeviceDescription);
  private readonly tracker = this.connect();

  /** Accepts any thrown value, including non-Error rejections from native plugins. */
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
