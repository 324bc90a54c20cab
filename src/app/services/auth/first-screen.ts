import type { Language } from '#domain/language/language';
import type { User } from '#domain/user/user';

/** The home tab is open already when the app learns who uses it. */
export type FirstScreen = 'tabs' | 'terms-conditions' | 'select-language';

/** Who works for the shop accepts its terms first. Shoppers and delivery agents need not. */
export const firstScreenOf = ({ role, readTerms }: Pick<User, 'role' | 'readTerms'>): FirstScreen =>
  role !== 'user' && role !== 'deliveryAgent' && readTerms === false ? 'terms-conditions' : 'tabs';

/** Of somebody who has chosen no language yet. `language`: the one to speak from now on. */
export function firstScreenOfGuest(offered: readonly Pick<Language, 'code' | 'isDefault'>[]): {
  screen: FirstScreen;
  language?: string;
} {
  if (offered.length > 1) return { screen: 'select-language' };
  return { screen: 'tabs', language: offered.find(({ isDefault }) => isDefault)?.code };
}
