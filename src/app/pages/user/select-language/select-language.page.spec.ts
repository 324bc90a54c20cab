import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import type { Listed } from '#domain/cloud/values';
import { builtInEnvironment } from '#domain/config/environment';
import type { Language } from '#domain/language/language';
import { Bus } from '../../../bus/bus.ts';
import { ConfigService } from '../../../platform/config/config.service.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';
import SelectLanguagePage from './select-language.page.ts';

const offered = (...defaults: string[]) =>
  ['en', 'hi', 'ar'].map(
    code => ({ id: code, code, isDefault: defaults.includes(code) }) as Listed<Language>,
  );

async function open(languages: Listed<Language>[]) {
  const labels = { labels: { SELECT_LANGUAGE: {} }, intializeSubscriptions: vi.fn() };
  const navigateRoot = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      {
        provide: ConfigService,
        useValue: { environment: { ...builtInEnvironment, DEFAULT_APP_LANG: 'hi' } },
      },
      { provide: LabelService, useValue: labels },
      { provide: NavController, useValue: { navigateRoot } },
    ],
  });
  vi.spyOn(TestBed.inject(SharedService), 'presentLoading').mockResolvedValue();
  const bus = TestBed.inject(Bus);
  bus.on('language:getAddedLanguages', () => bus.publish('language:publishAddedLanguages', languages));
  const fixture = TestBed.createComponent(SelectLanguagePage);
  const page: HTMLElement = fixture.nativeElement;
  fixture.componentInstance.ionViewWillEnter();
  await vi.waitFor(async () => {
    await fixture.whenStable();
    expect(page.querySelector('ion-spinner')).toBeNull();
  });
  return {
    navigateRoot,
    page,
    chosen: () =>
      [...page.querySelectorAll<HTMLElement>('[aria-checked=true] strong')].map(({ lang }) => lang),
    async press(selector: string) {
      page.querySelector<HTMLElement>(selector)!.click();
      await new Promise(resolve => setTimeout(resolve));
      await fixture.whenStable();
    },
  };
}

beforeEach(() => localStorage.clear());

const save = 'ion-footer ion-button';
const storedLanguage = () => JSON.parse(localStorage.getItem('CapacitorStorage.appLang') ?? 'null');

it.each<[string, string | null, string[], string[], string | null]>([
  ["the shop's default, before anything was chosen", null, ['hi'], ['hi'], 'hi'],
  ['the last of several defaults', null, ['en', 'hi'], ['en', 'hi'], 'hi'],
  ["one's own choice before the shop's", 'ar', ['hi'], ['ar'], 'ar'],
  ['none, when the own choice is not offered any more', 'de', ['hi'], [], 'de'],
])('saves %s', async (_, stored, defaults, chosen, saved) => {
  if (stored) localStorage.setItem('CapacitorStorage.appLang', JSON.stringify(stored));
  const screen = await open(offered(...defaults));
  expect(screen.chosen()).toEqual(chosen);
  await screen.press(save);
  expect(storedLanguage()).toBe(saved);
  expect(screen.navigateRoot.mock.calls.length > 0).toBe(chosen.length > 0);
});

it('speaks the language that was tapped', async () => {
  const screen = await open(offered('en', 'hi'));
  await screen.press('[role=radio]:last-child');
  expect(screen.chosen()).toEqual(['ar']);
  await screen.press(save);
  expect(storedLanguage()).toBe('ar');
  expect(TestBed.inject(TranslateService).getCurrentLang()).toBe('ar');
  expect(screen.navigateRoot).toHaveBeenCalledWith('tabs');
});

it('goes on without a choice when the shop offers none', async () => {
  const screen = await open([]);
  expect(screen.page.textContent).toContain('SELECT_LANGUAGE.no_languages_added');
  await screen.press(save);
  expect(storedLanguage()).toBe('hi');
  expect(screen.navigateRoot).toHaveBeenCalledWith('tabs');
});
