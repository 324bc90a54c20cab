import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { FormSubmission } from '#domain/page/widget';
import { TestApp } from '../testing/test-app.ts';
import { FormSubmissions } from './form-submissions.ts';

it('keeps the answers and files of a form, once for each person', async () => {
  const shop = await BackendProcess.open();
  localStorage.clear();
  const phone = TestApp.start(shop);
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
