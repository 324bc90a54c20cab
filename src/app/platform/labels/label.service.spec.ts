import { readdirSync, readFileSync } from 'node:fs';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateLoader, TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { labelKeys } from './label-keys.ts';
import { LabelService } from './label.service.ts';

const folder = 'src/assets/i18n/';
type Labels = Record<string, Record<string, string>>;
const readLabels = (language: string): Labels =>
  JSON.parse(readFileSync(`${folder}${language}.json`, 'utf8'));

it('updates the labels and the text direction when the language changes', async () => {
  const loader = { provide: TranslateLoader, useValue: { getTranslation: (l: string) => of(readLabels(l)) } };
  TestBed.configureTestingModule({ providers: [provideTranslateService({ loader })] });
  const translate = TestBed.inject(TranslateService);
  const service = TestBed.inject(LabelService);

  translate.use('en');
  await service.intializeSubscriptions();
  const earlierLabels = service.labels.SHARED;
  expect(earlierLabels.cancel).toBe('Cancel');
  expect(service.labels.OFFER_SETTINGS['offer_deleted_successfully!']).toBeTruthy();

  translate.use('ar');
  await service.intializeSubscriptions();
  expect(service.labels.SHARED.cancel).toBe(readLabels('ar')['SHARED']['cancel']);
  expect(document.documentElement).toMatchObject({ dir: 'rtl', lang: 'ar' });
  // Labels that a page read earlier do not change.
  expect(earlierLabels.cancel).toBe('Cancel');
});

it.each(readdirSync(folder))('%s has a translation for every label that code reads', file => {
  const labels = readLabels(file.replace('.json', ''));
  const missing = Object.entries(labelKeys).flatMap(([section, keys]) =>
    keys.filter(key => !labels[section]?.[key]).map(key => `${section}.${key}`),
  );
  expect(missing).toEqual([]);
});
