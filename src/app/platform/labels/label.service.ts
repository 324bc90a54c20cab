import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { textDirection } from '#domain/language/text-direction';
import { ErrorLog } from '../log/error-log.ts';
import type englishLabels from '../../../assets/i18n/en.json';
import type { LabelOrText, LabelParameters, LabelTemplateKey } from './label-keys.ts';
import { findLocalLabel } from './postal-code-labels.ts';

type LabelTable = typeof englishLabels;

/**
 * Translated labels for use in code: `labels.SHARED.ok`, or `get(key)` for a key in a variable and for a label with
 * parameters. Read them when needed instead of caching them, because a language change replaces the objects.
 */
@Service()
export class LabelService {
  private table: LabelTable | undefined;

  private readonly translate = inject(TranslateService);
  private readonly errors = inject(ErrorLog);

  constructor() {
    this.translate.onLangChange.subscribe(({ lang }) => {
      document.documentElement.lang = lang;
      document.documentElement.dir = textDirection(lang);
    });
  }

  /** The code of the language that the app is in. */
  get language(): string | undefined {
    return this.translate.getCurrentLang() ?? undefined;
  }

  /** Returns a label in the current language. Inside a `computed`, it follows a language change. */
  get(label: LabelOrText): string;
  get<K extends LabelTemplateKey>(key: K, parameters: LabelParameters<K>): string;
  get(key: string | { text: string }, parameters?: object): string {
    if (typeof key === 'object') return key.text;
    return this.translate.instant(findLocalLabel(key), parameters) as string;
  }

  /** Built lazily on first use, which keeps the work out of startup. */
  get labels(): LabelTable {
    return (this.table ??= this.makeTable());
  }

  /** Call after each language change. Resolves when `labels` is in the new language. */
  intializeSubscriptions(): Promise<void> {
    return this.intialiseTranslateService();
  }

  async intialiseTranslateService(): Promise<void> {
    try {
      await this.translate.getAsync('SHARED.ok'); // waits for the whole translation file
      this.table = undefined;
    } catch (error) {
      this.errors.log(error, 'label-service:intialiseTranslateService');
    }
  }

  /** Translates a section on first use. */
  private makeTable(): LabelTable {
    return new Proxy<Record<string | symbol, unknown>>(
      {},
      { get: (sections, name) => (sections[name] ??= this.translateSection(String(name))) },
    ) as LabelTable;
  }

  /** Until the translations have loaded, every label is its key, as in templates. */
  private translateSection(section: string): object {
    const texts: unknown = this.translate.instant(section);
    if (texts && typeof texts === 'object') return texts;
    return new Proxy({}, { get: (_, key) => (typeof key === 'string' ? `${section}.${key}` : undefined) });
  }
}
