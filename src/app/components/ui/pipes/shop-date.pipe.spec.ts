import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { builtInEnvironment } from '#domain/config/environment';
import { fromShopTime } from '#domain/time/shop-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { ShopDatePipe } from './shop-date.pipe.ts';

@Component({
  imports: [ShopDatePipe],
  template: `
    {{ day | shopDate: 'EEE, d MMM' }}
  `,
})
class DayComponent {
  protected readonly day = fromShopTime('2026-12-28', '12:00', inject(ConfigService).environment.timeZone);
}

// UTC+14 and UTC-11: in any time zone that the test runs in, noon in one of them is on another day.
it.each(['Pacific/Kiritimati', 'Pacific/Pago_Pago'])('shows the day of a shop in %s', async timeZone => {
  const config = { environment: { ...builtInEnvironment, timeZone } };
  TestBed.configureTestingModule({ providers: [{ provide: ConfigService, useValue: config }] });
  const fixture = TestBed.createComponent(DayComponent);
  await fixture.whenStable();
  expect(fixture.nativeElement.textContent.trim()).toBe('Mon, 28 Dec');
});
