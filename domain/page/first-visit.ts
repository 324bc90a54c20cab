import type { EnvironmentConfig } from '../config/environment.ts';
import type { Language } from '../language/language.ts';
import type { StoreSettings } from '../settings/store-settings.ts';
import type { ResolvedPage } from './resolved-section.ts';

/** What a guest's first visit shows. The server sends it while the app is still downloading. */
export interface FirstVisit {
  /** The document settings/environment. */
  settings?: Partial<EnvironmentConfig>;
  /** The document settings/store, which has the announcement above the home page. */
  storeInfo?: StoreSettings;
  homePage: ResolvedPage;
  /** Those that the shop offers. With several, a guest chooses one before the home page opens. */
  languages: readonly Pick<Language, 'code' | 'isDefault'>[];
}
