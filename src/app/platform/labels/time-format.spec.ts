import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import sindhi from '../../../assets/i18n/sd.json';
import { TimeFormat } from './time-format.ts';

it('writes dates and durations with labels in a language that the browser does not know', () => {
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('xx', sindhi);
  translate.use('xx');
  const format = TestBed.inject(TimeFormat);
  expect([
    format.date('2026-09-06T21:05:00'),
    format.date(new Date(2026, 0, 4, 9, 5), 'EEEE, MMMM dd, hh:mm a'),
    format.duration(1.5, 'hour'),
    format.months(1),
    format.months(3),
  ]).toEqual(['6 سيپٽمبر 2026', 'آچر, جنوري 04, 09:05 AM', '1.5 ڪلاڪ', '1 مهينو', '3 مهينا']);
});
