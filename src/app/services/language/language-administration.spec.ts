import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';
import { LanguageService } from './language.service.ts';

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

it('keeps one default when a former default language is added again', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const readOffered = () => TestBed.inject(LanguageService).getAddedLanguages();
  await app.request('language:deleteLangSuccess', 'language:deleteLang', 'en');
  await app.request('language:makeDefaultSuccess', 'language:makeDefault', 'ml', await readOffered());

  const [catalog] = await app.request('language:publishAvaialbleLanguages', 'language:getAvaialbleLanguages');
  const english = catalog.find(({ id }) => id === 'en')!;
  await app.request('language:addLanguagesSuccess', 'language:addLanguages', [{ ...english, isAdded: true }]);
  const offered = await readOffered();
  expect(offered.map(({ id }) => id)).toEqual(['en', 'hi', 'ml', 'ar']);
  expect(offered.filter(({ isDefault }) => isDefault).map(({ id }) => id)).toEqual(['ml']);
});
