import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ErrorLog } from '../log/error-log.ts';
import { labelKeys } from './label-keys.ts';
import { textDirection } from './text-direction.ts';

type Keys = typeof labelKeys;
type LabelTable = { [Section in keyof Keys]: Record<Keys[Section][number], string> };

/**
 * The texts of the current language for code: `labels.SHARED.ok`. Take them at the moment of use, since another
 * language brings new records.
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

  /** Put together when somebody first needs them, which is never while the app starts. */
  get labels(): LabelTable {
    return (this.table ??= this.makeTable());
  }

  /** To be called after each change of the language. Done when the table speaks it. */
  intializeSubscriptions(): Promise<void> {
    return this.intialiseTranslateService();
  }

  async intialiseTranslateService(): Promise<void> {
    try {
      await this.translate.getAsync('SHARED.ok'); // all come together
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
