import { inject } from '@angular/core';
import { type GuardResult, Router } from '@angular/router';
import { FirstVisitLoader } from '#app/platform/config/first-visit-loader';
import { LocalStore } from '#app/platform/storage/local-store';
import { chooseGuestFirstScreen } from '#app/services/auth/first-screen';

/** Opens the choice of a language before the home page, which it would otherwise replace while the guest is using it. */
export async function languageGuard(): Promise<GuardResult> {
  const [router, store] = [inject(Router), inject(LocalStore)];
  const languages = inject(FirstVisitLoader).loaded?.languages;
  if (router.navigated || !languages || (await store.get('appLang'))) return true;
  const { screen } = chooseGuestFirstScreen(languages);
  return screen === 'tabs' || router.parseUrl(screen);
}
