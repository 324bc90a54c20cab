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
  labels = {} as LabelTable;
  readonly keys: Record<string, readonly string[]> = labelKeys;

  private readonly translate = inject(TranslateService);
  private readonly errors = inject(ErrorLog);

  constructor() {
    this.translate.onLangChange.subscribe(({ lang }) => {
      document.documentElement.lang = lang;
      document.documentElement.dir = textDirection(lang);
    });
  }

  /** To be called after each change of the language. The new records are there at once, their texts at the end. */
  intializeSubscriptions(): Promise<void> {
    return this.intialiseTranslateService();
  }

  async intialiseTranslateService(): Promise<void> {
    try {
      const rebuilt: Record<string, Record<string, string>> = {};
      for (const section in this.keys) rebuilt[section] = {};
      Object.assign(this.labels as object, rebuilt);

      const names = Object.entries(this.keys).flatMap(([section, keys]) =>
        keys.map(key => `${section}.${key}`),
      );
      const texts: Record<string, string> = await this.translate.getAsync(names);
      for (const section in this.keys)
        for (const key of this.keys[section]) rebuilt[section][key] = texts[`${section}.${key}`];
    } catch (error) {
      this.errors.log(error, 'label-service:intialiseTranslateService');
    }
  }
}
