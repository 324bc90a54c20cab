import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { LocalDatePipe } from './local-date.pipe.ts';

@Component({
  imports: [LocalDatePipe],
  template: `
    {{ '2026-09-06T21:05:00' | localDate: 'EEE, d MMM yyyy' }} / {{ noon | localDate: 'hh:mm a' }}
  `,
})
class DatesComponent {
  protected readonly noon = new Date(2026, 8, 6, 12);
}

it('reformats dates when the app language changes', async () => {
  const translate = TestBed.inject(TranslateService);
  const fixture = TestBed.createComponent(DatesComponent);
  const shown: Record<string, string> = {};
  for (const language of ['en', 'de', 'ja', 'fa']) {
    translate.use(language);
    await fixture.whenStable();
    shown[language] = fixture.nativeElement.textContent.trim();
  }
  expect(shown).toEqual({
    en: 'Sun, 6 Sep 2026 / 12:00 PM',
    de: 'So., 6. Sept. 2026 / 12:00',
    ja: '2026年9月6日(日) / 12:00',
    fa: 'یکشنبه 6 سپتامبر 2026 / 12:00', // Latin digits and the Gregorian calendar
  });
});
