/** A language that the app has texts in, languages/{id}. The records themselves are made outside the app. */
export interface Language {
  /** Names its file of texts: "pt-BR". */
  code: string;
  /** In the language itself. */
  langName: string;
  englishName: string;
  /** The shop offers it. */
  isAdded: boolean;
  isDefault: boolean;
  /** Its place in the list of offered languages, earliest first. */
  sortedAt: Date;
}
