import type { Language } from '#domain/language/language';
import type { User } from '#domain/user/user';

/** "tabs" needs no navigation: the home tab is already open when the auth state arrives. */
type FirstScreen = 'tabs' | 'terms-conditions' | 'select-language';

/** Admins, managers and vendors must accept the terms first. Customers and delivery agents need not. */
export const chooseFirstScreen = ({ role, readTerms }: Pick<User, 'role' | 'readTerms'>): FirstScreen =>
  role !== 'user' && role !== 'deliveryAgent' && readTerms === false ? 'terms-conditions' : 'tabs';

/** For a guest who has not chosen a language yet. `language`, if returned, is the one to switch to. */
export function chooseGuestFirstScreen(languages: readonly Pick<Language, 'code' | 'isDefault'>[]): {
  screen: FirstScreen;
  language?: string;
} {
  if (languages.length > 1) return { screen: 'select-language' };
  return { screen: 'tabs', language: languages.find(({ isDefault }) => isDefault)?.code };
}
