import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';

export interface LanguageTopics {
  /** The languages that the shop offers. */
  'language:getAddedLanguages': [];
  'language:publishAddedLanguages': [languages: WithId<Language>[]];
}
