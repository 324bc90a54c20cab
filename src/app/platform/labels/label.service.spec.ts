import { readdirSync, readFileSync } from 'node:fs';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateLoader, TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { placeholders } from './label-keys.ts';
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

const languages = readdirSync(folder).map(file => file.replace('.json', ''));
const listLabels = (language: string) =>
  Object.entries(readLabels(language)).flatMap(([section, texts]) =>
    Object.entries(texts).map(([key, text]) => ({ key: `${section}.${key}`, text })),
  );
const english = new Map(listLabels('en').map(({ key, text }) => [key, text]));

it.each(languages)('%s has every label, with its placeholders', language => {
  const labels = listLabels(language).filter(({ text }) => text);
  expect(labels.map(({ key }) => key).toSorted()).toEqual([...english.keys()].toSorted());

  const found = labels.flatMap(({ key, text }) => {
    const names = new Set([...text.matchAll(/{{\s*(.*?)\s*}}/g)].map(([, name]) => name!));
    return names.size ? [[key, [...names].toSorted()]] : [];
  });
  const expected = Object.entries(placeholders).map(([key, names]) => [key, names.toSorted()]);
  expect(Object.fromEntries(found)).toEqual(Object.fromEntries(expected));
});

/** Names and abbreviations that are written like this in other scripts, too. */
const untranslatable = new Set(
  'App Store,Play Store,Facebook,Twitter,Instagram,YouTube,Cashfree,PayPal,Paytm,Razorpay,Key Secret,UPI,SMS,OK,AM,PM,x'.split(
    ',',
  ),
);
const latinScript = ['de', 'es', 'fr', 'it', 'nl', 'pt', 'so'];

it.each(languages.filter(language => language !== 'en'))('%s has no label left in English', language => {
  // Languages in Latin script share short texts with English, such as "Service".
  const isShared = (text: string) => latinScript.includes(language) && text.split(' ').length < 3;
  const copies = listLabels(language).filter(
    ({ key, text }) => text === english.get(key) && !untranslatable.has(text) && !isShared(text),
  );
  expect(copies).toEqual([]);
});
