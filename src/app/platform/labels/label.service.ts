import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ErrorLog } from '../log/error-log.ts';
import { labelKeys } from './label-keys.ts';
import { textDirection } from './text-direction.ts';

type Keys = typeof labelKeys;
type LabelTable = { [Section in keyof Keys]: Record<Keys[Section][number], string> };

/**
 * Translated labels for use in code: `labels.SHARED.ok`. Read them when needed instead of caching them, because a
 * language change replaces the objects.
 */
@Service()
export class LabelService {
  readonly keys: Record<string, readonly string[]> = labelKeys;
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

  private makeTable(): LabelTable {
    const names = Object.entries(this.keys).flatMap(([section, keys]) =>
      keys.map(key => `${section}.${key}`),
    );
    const texts: Record<string, string> = this.translate.instant(names);
    const sections = Object.entries(this.keys).map(([section, keys]) => [
      section,
      Object.fromEntries(keys.map(key => [key, texts[`${section}.${key}`]])),
    ]);
    return Object.fromEntries(sections) as LabelTable;
  }
}
