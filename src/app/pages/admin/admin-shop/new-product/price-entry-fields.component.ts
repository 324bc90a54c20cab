/*
 * Backs one row of the price list: it works on the field tree passed in as `entry` and derives the
 * row's name, labels and expanded state from it. It does not change the list itself, but tells the
 * parent through its outputs about a removal or a tap on a caption.
 */
import { Component, computed, input, output, signal } from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import { ADMIN_KIT } from '#app/components/admin/index';
import { IonIcon } from '#app/platform/ionic';
import type { LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { clearEqualDiscount } from './clear-equal-discount.ts';
import type { EntryForm } from './product-form.ts';

/** One entry of a price list. Its optional fields are collapsed, so that a long list reads like a table. */
@Component({
  selector: 'app-price-entry-fields',
  imports: [ADMIN_KIT, IonIcon, TranslatePipe],
  templateUrl: './price-entry-fields.component.html',
  styleUrl: './price-entry-fields.component.css',
  host: { role: 'group', '[attr.aria-label]': 'name()', '(click)': 'detectCaptionTap($event)' },
})
export class PriceEntryFieldsComponent {
  readonly entry = input.required<FieldTree<EntryForm>>();
  readonly index = input.required<number>();
  readonly variantType = input.required<string>();
  readonly captionTap = output();
  readonly remove = output();

  protected readonly clearEqualDiscount = clearEqualDiscount;
  /**
   * An empty weight falls back to the position counted from 1, so a blank row at index 2 is
   * announced as 3.
   */
  protected readonly name = computed(() => this.entry().weight().value() || this.index() + 1);
  protected readonly isPieces = computed(() => this.variantType() === 'pieces');
  /**
   * An empty type and "other" have no name worth showing and get the translated label. Another
   * type, such as "pieces", is shown as plain text and not looked up as a label key.
   */
  protected readonly variantLabel = computed((): LabelOrText =>
    ['', 'other'].includes(this.variantType()) ? 'NEW_PRODUCT.variant' : { text: this.variantType() },
  );
  protected readonly isExpanded = signal(false);
  /** An error must not be hidden. */
  protected readonly showsDetails = computed(
    () =>
      this.isExpanded() || this.entry().purchasePrice().invalid() || this.entry().shippingWeight().invalid(),
  );

  /**
   * Receives every click that bubbles up to the host. `matches` tests the clicked element itself,
   * so only a direct hit on a label inside `.tappable` counts.
   */
  protected detectCaptionTap({ target }: Event): void {
    if ((target as Element).matches('.tappable label')) this.captionTap.emit();
  }
}
