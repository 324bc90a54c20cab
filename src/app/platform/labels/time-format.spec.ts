import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import nepali from '../../../assets/i18n/ne.json';
import sindhi from '../../../assets/i18n/sd.json';
import somali from '../../../assets/i18n/so.json';
import { TimeFormat } from './time-format.ts';

it.each([
  {
    labels: nepali,
    dates: ['6 सेप्टेम्बर 2026, 12:05 अपराह्न', 'आइतबार, जनवरी 04, 09:05 पूर्वाह्न'],
    durations: ['1.5 घण्टा', '1 महिना', '3 महिना'],
    distances: ['1.3कि.मि.', '2 माइल'],
  },
  {
    labels: sindhi,
    dates: ['6 سيپٽمبر 2026, 12:05 شام', 'آچر, جنوري 04, 09:05 صبح'],
    durations: ['1.5 ڪلاڪ', '1 مهينو', '3 مهينا'],
    distances: ['1.3 ڪلوميٽر', '2 ميل'],
  },
  {
    labels: somali,
    dates: ['6 Seb 2026, 12:05 GD', 'Axad, Jan 04, 09:05 GH'],
    durations: ['1.5 scd', '1 bil', '3 bilood'],
    distances: ['1.3 km', '2 mayl'],
  },
])('writes $dates.0 with labels in a language that the browser does not know', ({ labels, ...texts }) => {
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('xx', labels);
  translate.use('xx');
  const format = TestBed.inject(TimeFormat);
  expect({
    dates: [
      format.date('2026-09-06T12:05:00', 'd MMM yyyy, h:mm a'),
      format.date(new Date(2026, 0, 4, 9, 5), 'EEEE, MMMM dd, hh:mm a'),
    ],
    durations: [format.duration(1.5, 'hour'), format.months(1), format.months(3)],
    distances: [format.distance(1.26, 'kilometer'), format.distance(2, 'mile')],
  }).toEqual(texts);
});
