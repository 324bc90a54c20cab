/*
 * Backs the fields of the Details tab, writing straight into the field tree that the page passes
 * in. The lists on offer come from the shared `EditorChoices`, while the stored product decides
 * what must stay visible although the shop no longer offers it. Filters and the variant colour are
 * picked in modals, whose results replace the field's value; closing a modal without a result
 * changes nothing.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import type { Product } from '#domain/product/product';
import { isOfferedToStaff } from '#domain/settings/shop-offer';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import { ADMIN_KIT } from '#app/components/admin/index';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { ColorSwatchComponent } from '../../variants/colors-modal/color-swatch.component.ts';
import type { SelectFiltersResult } from '../../filters-settings/select-filters/select-filters.page.ts';
import { EditorChoices } from './editor-choices.ts';
import { toDateTimeInput, type ProductForm } from './product-form.ts';

/** The Details tab of the product editor. */
@Component({
  selector: 'app-product-details-form',
  imports: [ADMIN_KIT, ColorSwatchComponent, IonButton, IonIcon, TranslatePipe],
  templateUrl: './product-details-form.component.html',
  styleUrl: './product-details-form.component.css',
})
export class ProductDetailsFormComponent {
  readonly form = input.required<FieldTree<ProductForm>>();
  /** An option has the vendor of its product. */
  readonly isOption = input(false);
  /** The product as it is stored. Missing for a new one. */
  readonly stored = input<Product | null>();

  protected readonly choices = inject(EditorChoices);
  private readonly labels = inject(LabelService);
  private readonly modals = inject(ModalPages);

  protected readonly environment = this.choices.environment;
  /**
   * The first 10 characters are the day in the shop's time zone: "2026-12-21T09:05" becomes
   * "2026-12-21T00:00". It is worked out once, when the component is created.
   */
  protected readonly startOfToday = `${toDateTimeInput(new Date(), this.environment.timeZone).slice(0, 10)}T00:00`;
  /**
   * The active vendors. A product whose vendor was switched off or deleted is hidden from customers, so the field also shows
   * that vendor: staff can then choose another, or none.
   */
  protected readonly vendors = computed(() => {
    // Vendors that are not loaded yet count as an empty list.
    const active = this.choices.vendors() ?? [];
    const { vendorId = '', vendorName, vendorDisabled } = this.stored() ?? {};
    // The extra entry is for staff only, and only if the list lacks that id, so that the vendor
    // does not appear twice.
    if (!vendorDisabled || this.choices.isVendor() || active.some(({ id }) => id === vendorId)) return active;
    return [{ id: vendorId, name: vendorName || this.labels.get('SHARED.not_available') }, ...active];
  });
  /**
   * Reads the stored deal and not the form, so switching the deal on or off while editing does not
   * change the result.
   */
  protected readonly offersDeal = computed(() =>
    isOfferedToStaff(this.environment.limitedTimeDeal, this.stored()?.deal?.isAllowed),
  );
  /**
   * Flattens the record for display: { size: ['S', 'M'] } becomes one item with the name "size"
   * and the values "S, M".
   */
  protected readonly filters = computed(() =>
    Object.entries(this.form().filters().value()).map(([name, values]) => ({
      name,
      values: values.join(', '),
    })),
  );

  protected async addFilters(): Promise<void> {
    const { value } = this.form().filters();
    const result: SelectFiltersResult | undefined = await this.modals.open('select-filters', {
      componentProps: { addedFilters: value() },
    });
    // A dismissed modal and an empty list both leave the present filters alone.
    if (!result?.addedFilters.length) return;
    // Filters of different categories can have the same name, such as "size".
    const chosen = new Map<string, Set<string>>();
    for (const { name, active, values } of result.addedFilters) {
      if (!active) continue;
      const checked = values.filter(each => each.isChecked).map(each => each.value);
      // Values of equally named filters are merged without duplicates: "size" with S and M, then
      // "size" with M and L, gives S, M and L.
      chosen.set(name, new Set([...(chosen.get(name) ?? []), ...checked]));
    }
    // The whole record is replaced, so a filter that is no longer active disappears from the
    // product.
    value.set(Object.fromEntries([...chosen].map(([name, values]) => [name, [...values]])));
  }

  protected async selectVariantColor(): Promise<void> {
    const { value } = this.form().color();
    // The colour may be an empty object, and the modal then receives empty strings.
    const { name = '', image = '', code = '' } = value();
    const color: ColorSwatch | undefined = await this.modals.open('colors-modal', {
      componentProps: { name, image, code, canDelete: !!this.choices.user()?.managesProducts },
    });
    if (color) value.set(color);
  }
}
