import { TestBed } from '@angular/core/testing';
import { Shop } from '#testing/shop';
import type { FormSubmission } from '#domain/page/widget';
import { Phone } from '../testing/phone.ts';
import { FormSubmissions } from './form-submissions.ts';

it('keeps the answers and files of a form, once for each person', async () => {
  const shop = await Shop.open();
  localStorage.clear();
  const phone = Phone.start(shop);
  const forms = TestBed.inject(FormSubmissions);
  const widgetId = 'home-2'; // no form, but nobody has forbidden to answer it
  expect(await forms.checkFormAlreadySubmitted(widgetId)).toBe('no_login');

  const userId = await phone.signIn('+911000000005');
  const formData = { Wish: 'Tea; base64, please', Recipe: `data:text/plain;base64,${btoa('Boil water')}` };
  const form: FormSubmission = { formData, widgetId, userId, createdAt: new Date() };
  expect(await forms.submitForm(form)).toBe(true);
  const [{ formData: kept }] = await phone.documents.list<FormSubmission>('forms');
  expect(kept).toEqual({ Wish: formData.Wish, Recipe: expect.stringMatching(/\/document\.txt$/) });

  expect(await forms.checkFormAlreadySubmitted(widgetId)).toBe('submitted');
  expect(await forms.checkFormAlreadySubmitted('home-3')).toBe('not_submitted');
  expect(await forms.submitForm(form)).toBe(false);
  await shop.close();
}, 60_000);
