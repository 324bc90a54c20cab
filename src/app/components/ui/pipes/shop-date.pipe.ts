import { inject, Pipe, type PipeTransform } from '@angular/core';
import { deviceDay } from '#domain/time/shop-day';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalDatePipe } from './local-date.pipe.ts';

/** Like `localDate`, for a day in the shop's calendar, such as a delivery day. It is the same wherever the device is. */
@Pipe({ name: 'shopDate', pure: false /* the language can change while a page is open */ })
export class ShopDatePipe extends LocalDatePipe implements PipeTransform {
  private readonly config = inject(ConfigService);

  override transform(day: Date | string, pattern?: string): string {
    return super.transform(deviceDay(new Date(day), this.config.environment.timeZone), pattern);
  }
}
