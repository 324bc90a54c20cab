/** A language that the app has translations for, languages/{id}. The documents are created outside the app. */
export interface Language {
  /** The name of the translation file: "pt-BR". */
  code: string;
  /** The native name. */
  langName: string;
  englishName: string;
  /** The language is enabled for this shop. */
  isAdded: boolean;
  isDefault: boolean;
  /** Sort key for the list of enabled languages, oldest first. */
  sortedAt: Date;
}
