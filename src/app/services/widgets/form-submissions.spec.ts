import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';
import { FormSubmissions } from './form-submissions.ts';

it('stores the values and files of a form, once per user', async () => {
  const backend = await BackendProcess.open();
  const app = TestApp.start(backend);
  const forms = TestBed.inject(FormSubmissions);
  const widgetId = 'survey';
  const inputs = [
    { name: 'Wish', type: 'text' },
    { name: 'Recipe', type: 'document' },
  ];
  await backend.put(`widgets/${widgetId}`, { inputs });
  expect(await forms.checkFormAlreadySubmitted(widgetId)).toBe('no_login');

  const userId = await app.signIn('+911000000005');
  const formData = { Wish: 'Tea; base64, please', Recipe: `data:text/plain;base64,${btoa('Boil water')}` };
  const form = { id: 'first', formData, widgetId, userId, createdAt: new Date() };
  expect(await forms.submitForm(form)).toBe(true);
  expect(await forms.submitForm(form)).toBe(true); // repeated, because the response was lost
  const [{ formData: stored }] = await app.documents.list('forms');
  expect(stored).toEqual({ Wish: formData.Wish, Recipe: expect.stringMatching(/\/document\.txt$/) });

  expect(await forms.checkFormAlreadySubmitted(widgetId)).toBe('submitted');
  expect(await forms.checkFormAlreadySubmitted('another')).toBe('not_submitted');
  expect(await forms.submitForm({ ...form, id: 'second' })).toBe(false);
  await backend.close();
});
