/*
 * Changes the price part of the form: it switches between a single price and a price list, and
 * adds, removes, imports or copies rows. All row operations go through the value signal in
 * `entries` and put a new array in place, so that the form notices the change. The section avoids
 * an empty price list: turning the list on adds a blank row, and removing the last row returns to
 * the single price.
 */
import { afterNextRender, Component, computed, ElementRef, inject, Injector, input } from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import type { VariantTemplate } from '#domain/variants/variant-type';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { PriceComponent } from '#app/components/ui/price/price.component';
import { IonButton } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { clearEqualDiscount } from './clear-equal-discount.ts';
import { EditorChoices } from './editor-choices.ts';
import { PriceEntryFieldsComponent } from './price-entry-fields.component.ts';
import { blankEntry, type ProductForm } from './product-form.ts';

/** The price section of the product editor: a single price, or a price list. */
@Component({
  selector: 'app-product-prices',
  imports: [ADMIN_KIT, IonButton, PriceComponent, PriceEntryFieldsComponent, TranslatePipe],
  templateUrl: './product-prices.component.html',
  styleUrl: './product-prices.component.css',
})
export class ProductPricesComponent {
  readonly form = input.required<FieldTree<ProductForm>>();

  private readonly actions = inject(AdminActions);
  private readonly choices = inject(EditorChoices);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly modals = inject(ModalPages);
  /**
   * Runs through 1, 2 and 0. It is shared by all captions, and no time limit resets it.
   */
  private tapCount = 0;

  protected readonly clearEqualDiscount = clearEqualDiscount;
  protected readonly kinds = [
    { isPriceList: false, label: 'NEW_PRODUCT.single_price' },
    { isPriceList: true, label: 'NEW_PRODUCT.variants' },
  ] as const;
  /**
   * Yields the writable signal and not its content, hence the double call for reading and `set` or
   * `update` for writing.
   */
  private readonly entries = computed(() => this.form().priceList().value);
  /** Includes the product's own type, which the shop may no longer offer. */
  protected readonly variantTypes = computed(() => {
    // The set drops a type that is both offered and in use.
    const types = new Set([...(this.choices.variantTypes() ?? []), this.form().variantType().value()]);
    // An empty type is removed first, since it has no first letter to capitalise. "pieces" is
    // shown as "Pieces".
    return [...types].filter(Boolean).map(id => ({ id, name: id[0].toUpperCase() + id.slice(1) }));
  });

  /**
   * Choosing the single price keeps the rows, so switching back brings them up again.
   */
  protected setPriceKind(isPriceList: boolean): void {
    this.form().isPriceList().value.set(isPriceList);
    if (isPriceList && !this.entries()().length) this.entries().set([blankEntry()]);
  }

  protected addEntry(): void {
    this.entries().update(entries => [...entries, blankEntry()]);
    const focus = () =>
      this.host.querySelector<HTMLElement>('app-price-entry-fields:last-of-type input')?.focus();
    // The new row has no input until Angular has rendered it. The injector is passed because this
    // runs outside an injection context, where `afterNextRender` would throw.
    afterNextRender(focus, { injector: this.injector });
  }

  protected removeEntry(index: number): void {
    this.entries().update(entries => entries.toSpliced(index, 1));
    if (!this.entries()().length) this.setPriceKind(false);
  }

  /** Replaces the price list with one empty row for each chosen value. */
  protected async importTemplate(): Promise<void> {
    const template: VariantTemplate | undefined = await this.modals.open('templates-modal');
    if (!template) return;
    this.form().variantType().value.set(template.type);
    // The values S and M give two rows with those weights. They count as new, so prices and stock
    // have to be entered again.
    this.entries().set(template.values.map(value => blankEntry(value)));
  }

  /** Every third tap on a caption is a shortcut for `copyFirstPrices`. */
  protected tripleTap(): void {
    this.tapCount = (this.tapCount + 1) % 3;
    // Taps on a disabled form are counted but copy nothing.
    if (!this.tapCount && !this.form()().disabled()) this.copyFirstPrices();
  }

  protected copyFirstPrices(): void {
    const entries = this.entries()();
    // With a single row there is nothing to copy to, and no message is shown.
    if (entries.length < 2) return;
    const { price, discountedPrice, shippingWeight } = entries[0];
    // Each row keeps its weight, stock, purchase price and codes. An empty discount in the first
    // row is copied too and clears the others, so that no old discount ends up above the new
    // price.
    this.entries().set(entries.map(entry => ({ ...entry, price, discountedPrice, shippingWeight })));
    this.actions.report(true, 'NEW_PRODUCT.prices_copied');
  }
}
