import { Pipe, type PipeTransform } from '@angular/core';
import { TranslatePipe as UntypedTranslatePipe } from '@ngx-translate/core';
import type { LabelKey, LabelOrText, LabelParameters, LabelTemplateKey } from './label-keys.ts';
import { findLocalLabel } from './postal-code-labels.ts';

/** `LabelService.get` for templates. An unknown label or a missing parameter does not compile. */
@Pipe({ name: 'translate', pure: false })
export class TranslatePipe extends UntypedTranslatePipe implements PipeTransform {
  /** A label without placeholders ignores parameters, so that a validation error can be passed with any label. */
  override transform(label: LabelOrText, parameters?: object): string;
  override transform<K extends LabelTemplateKey>(key: K | LabelKey, parameters: LabelParameters<K>): string;
  override transform(key: string | { text: string }, parameters?: object): string {
    if (typeof key === 'object') return key.text;
    return super.transform(findLocalLabel(key), parameters) as string;
  }
}
