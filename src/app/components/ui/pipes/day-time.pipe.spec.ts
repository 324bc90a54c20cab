import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { DayTimePipe } from './day-time.pipe.ts';
import { InstantTimePipe } from './instant-time.pipe.ts';
import { LocalNumberPipe } from './local-number.pipe.ts';

@Component({
  imports: [DayTimePipe, InstantTimePipe, LocalNumberPipe],
  template: `
    {{ '02:30 PM' | dayTime }} / {{ 'noon' | dayTime }} / {{ 12345.67 | localNumber }} /
    {{ 1.25 | localNumber: 1 }} / {{ '1.5 hrs' | instantTime }} / {{ '30 mins' | instantTime }}
  `,
})
class TimesComponent {}

it.each([
  ['en', '02:30 PM / noon / 12,346 / 1.3 / 1.5 hrs / 30 mins'],
  ['de', '14:30 / noon / 12.346 / 1,3 / 1,5 Std. / 30 Min.'],
  ['ar', '02:30 م / noon / 12,346 / 1.3 / 1.5 س / 30 د'], // Latin digits
])('shows stored times and numbers as the language %s writes them', async (language, text) => {
  TestBed.inject(TranslateService).use(language);
  const fixture = TestBed.createComponent(TimesComponent);
  await fixture.whenStable();
  expect(fixture.nativeElement.textContent.trim().replaceAll(/\s+/g, ' ')).toBe(text);
});
