import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';

export interface LanguageTopics {
  /** The languages that the shop offers. */
  'language:getAddedLanguages': [];
  'language:publishAddedLanguages': [languages: WithId<Language>[]];

  /** Every language that the app is translated into. */
  'language:getAvaialbleLanguages': [];
  'language:publishAvaialbleLanguages': [languages: WithId<Language>[]];
  /** Stores `isAdded` of the given languages. The others keep theirs. */
  'language:addLanguages': [languages: readonly WithId<Language>[]];
  'language:addLanguagesSuccess': [];
  'language:makeDefault': [id: string, offered: readonly WithId<Language>[]];
  'language:makeDefaultSuccess': [id: string];
  /** Stops offering the language. It stays in the catalog. */
  'language:deleteLang': [id: string];
  'language:deleteLangSuccess': [id: string];
  'language:updateLangPostionSucess': [];
}
