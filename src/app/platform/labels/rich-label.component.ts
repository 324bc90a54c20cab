import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, TemplateRef } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { LabelParameters, LabelTemplateKey } from './label-keys.ts';
import { findLocalLabel } from './postal-code-labels.ts';

/** Encloses a placeholder's name in the translated text. A private character, which no label contains. */
const MARK = '\uE000';

type Value = string | number | null | undefined;

/**
 * A label with elements in it, such as a bold date or a link. Each stands where the language wants it:
 *
 *     <app-rich-label label="ORDER_SUMMARY.applied" [values]="{ code }" />
 *     <ng-template #code><b>{{ coupon.code }}</b></ng-template>
 */
@Component({
  selector: 'app-rich-label',
  imports: [NgTemplateOutlet],
  template: `
    @for (part of parts(); track $index) {
      <ng-container
        [ngTemplateOutlet]="part.template ?? plainText"
        [ngTemplateOutletContext]="{ $implicit: part.text }"
      />
    }
    <ng-template #plainText let-text>{{ text }}</ng-template>
  `,
})
export class RichLabelComponent<K extends LabelTemplateKey> {
  readonly label = input.required<K>();
  readonly values = input.required<Record<keyof LabelParameters<K>, Value | TemplateRef<unknown>>>();

  private readonly translate = inject(TranslateService);
  /** The values are put in after the translation, so that no name is taken for markup or for a placeholder. */
  protected readonly parts = computed(() => {
    const values: Record<string, Value | TemplateRef<unknown>> = this.values();
    const marks = Object.fromEntries(Object.keys(values).map(name => [name, MARK + name + MARK]));
    const text: string = this.translate.instant(findLocalLabel(this.label()), marks);
    return text.split(MARK).map((text, index) => {
      const value = index % 2 ? values[text] : text;
      return value instanceof TemplateRef ? { template: value } : { text: value };
    });
  });
}
