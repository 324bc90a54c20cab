import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { PickupTimePipe } from './pickup-time.pipe.ts';

@Component({
  imports: [PickupTimePipe],
  template: `
    {{ 'Mon, Dec 28, 2026' | pickupTime: '06:30 PM' }} / {{ 'tomorrow' | pickupTime: 'noon' }}
  `,
})
class PickupsComponent {}

it.each([
  ['en', 'Mon, Dec 28, 2026, 06:30 PM / tomorrow, noon'],
  ['de', 'Mo., 28. Dez. 2026, 18:30 / tomorrow, noon'],
])('shows stored pickup times as the language %s writes them', async (language, text) => {
  TestBed.inject(TranslateService).use(language);
  const fixture = TestBed.createComponent(PickupsComponent);
  await fixture.whenStable();
  expect(fixture.nativeElement.textContent.trim()).toBe(text);
});
