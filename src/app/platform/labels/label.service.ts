import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ErrorLog } from '../log/error-log.ts';
import type englishLabels from '../../../assets/i18n/en.json';
import { textDirection } from './text-direction.ts';

type LabelTable = typeof englishLabels;

/**
 * Translated labels for use in code: `labels.SHARED.ok`. Read them when needed instead of caching them, because a
 * language change replaces the objects.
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
