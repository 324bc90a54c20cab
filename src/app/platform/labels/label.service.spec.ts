import { readdirSync, readFileSync } from 'node:fs';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateLoader, TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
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

it.each(readdirSync(folder))('%s translates every label', file => {
  const keys = (language: string) =>
    Object.entries(readLabels(language)).flatMap(([section, texts]) =>
      Object.keys(texts).flatMap(key => (texts[key] ? `${section}.${key}` : [])),
    );
  expect(keys(file.replace('.json', '')).toSorted()).toEqual(keys('en').toSorted());
});
