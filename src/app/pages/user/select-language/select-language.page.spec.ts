import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { throwError } from 'rxjs';
import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { openScreen } from '../../testing/open-screen.ts';
import SelectLanguagePage from './select-language.page.ts';

const offered = (...defaults: string[]) =>
  ['en', 'hi', 'ar'].map(
    code => ({ id: code, code, isDefault: defaults.includes(code) }) as WithId<Language>,
  );

async function open(languages: WithId<Language>[], appLang?: string) {
  const stored = appLang ? { appLang } : {};
  const screen = await openScreen(SelectLanguagePage, { stored, environment: { DEFAULT_APP_LANG: 'hi' } });
  await screen.emit('language:publishAddedLanguages', languages);
  const chosen = () =>
    [...screen.page.querySelectorAll<HTMLElement>('[aria-checked=true] strong')].map(({ lang }) => lang);
  return { ...screen, chosen };
}

const save = 'ion-footer ion-button';
const storedLanguage = () => JSON.parse(localStorage.getItem('CapacitorStorage.appLang') ?? 'null');

it.each<[string, string | undefined, string[], string[], string | null]>([
  ["the shop's default, before anything was chosen", undefined, ['hi'], ['hi'], 'hi'],
  ['the last of several defaults', undefined, ['en', 'hi'], ['en', 'hi'], 'hi'],
  ["the user's choice rather than the default", 'ar', ['hi'], ['ar'], 'ar'],
  ["nothing when the user's language is no longer offered", 'de', ['hi'], [], 'de'],
])('saves %s', async (_, stored, defaults, chosen, saved) => {
  const screen = await open(offered(...defaults), stored);
  expect(screen.chosen()).toEqual(chosen);
  await screen.press(save);
  expect(storedLanguage()).toBe(saved);
  expect(screen.navigateRoot.mock.calls.length > 0).toBe(chosen.length > 0);
});

it('switches to the selected language', async () => {
  const screen = await open(offered('en', 'hi'));
  await screen.press('[role=radio]:last-child');
  expect(screen.chosen()).toEqual(['ar']);
  await screen.press(save);
  expect(storedLanguage()).toBe('ar');
  expect(TestBed.inject(TranslateService).getCurrentLang()).toBe('ar');
  expect(screen.navigateRoot).toHaveBeenCalledWith('tabs');
});

it('keeps the language if the selected one cannot be loaded', async () => {
  const screen = await open(offered('en', 'hi'), 'en');
  vi.spyOn(TestBed.inject(TranslateService), 'use').mockReturnValue(throwError(() => new Error('offline')));
  await screen.press('[role=radio]:last-child');
  await screen.press(save);
  expect(screen.notified).toHaveBeenLastCalledWith('some_issue_msg');
  expect(storedLanguage()).toBe('en');
  expect(screen.navigateRoot).not.toHaveBeenCalled();
});

it('continues with the default language when none is offered', async () => {
  const screen = await open([]);
  expect(screen.page.textContent).toContain('SELECT_LANGUAGE.no_languages_added');
  await screen.press(save);
  expect(storedLanguage()).toBe('hi');
  expect(screen.navigateRoot).toHaveBeenCalledWith('tabs');
});

it('keeps the language when the list has not arrived', async () => {
  const screen = await openScreen(SelectLanguagePage, {
    stored: { appLang: 'ar' },
    environment: { DEFAULT_APP_LANG: 'hi' },
  });
  await screen.press(save);
  expect(storedLanguage()).toBe('ar');
  expect(screen.navigateRoot).toHaveBeenCalledWith('tabs');
});
