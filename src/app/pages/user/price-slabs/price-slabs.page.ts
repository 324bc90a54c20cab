import { Component, computed, input } from '@angular/core';
import { activePriceSlabs } from '#domain/pricing/slab';
import type { Product } from '#domain/product/product';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Modal that lists a product's quantity-based price tiers (slabs). */
@Component({
  selector: 'app-price-slabs',
  imports: [IonContent, ModalHeaderComponent, TranslatePipe],
  template: `
    <app-modal-header [headerTxt]="product()?.prodName ?? ''" />
    <ion-content class="ion-padding">
      @for (list of priceSlabs(); track list.title) {
        <table class="card">
          @if (list.title) {
            <caption>
              @if (variantLabel(); as label) {
                <span class="sentence-case">{{ label }}:</span>
              }
              <bdi>{{ list.title }}</bdi>
            </caption>
          }
          <thead>
            <tr>
              <th scope="col">{{ 'PRODUCT_DETAILS.slab_from' | translate }}</th>
              <th scope="col">{{ 'PRODUCT_DETAILS.slab_to' | translate }}</th>
              <th scope="col">{{ 'PRODUCT_DETAILS.slab_price' | translate }}</th>
            </tr>
          </thead>
          <tbody>
            @for (slab of list.slabs; track $index) {
              <tr>
                <td>{{ slab.qty[0] }}</td>
                <td>{{ slab.qty[1] }}</td>
                <td>{{ slab.price }}</td>
              </tr>
            }
          </tbody>
        </table>
      }
    </ion-content>
  `,
  styles: `
    table {
      inline-size: 100%;
      border-collapse: collapse;
      font-variant-numeric: tabular-nums;
    }
    table + table {
      margin-block-start: var(--space-l);
    }
    caption {
      padding-block-end: var(--space-s);
      font-weight: 700;
      text-align: start;
    }
    th,
    td {
      padding: var(--space-m) var(--page-margin);
      text-align: start;
    }
    th {
      color: var(--color-text-secondary);
      font-size: var(--text-s);
      font-weight: 600;
    }
    td {
      border-block-start: 1px solid var(--color-divider);
    }
    :is(th, td):last-child {
      text-align: end;
    }
    td:last-child {
      font-weight: 700;
    }
  `,
})
export default class PriceSlabsPage {
  readonly product = input<Product>();

  /** The variant type to display. Empty for the generic default type, "variant". */
  protected readonly variantLabel = computed(() => {
    const { variantType } = this.product() ?? {};
    return variantType === 'variant' ? '' : variantType;
  });
  protected readonly priceSlabs = computed(() => {
    const product: Partial<Product> = this.product() ?? {};
    const titles = product.isPriceList ? Object.keys(product.priceSlabs?.variantSlabs ?? {}) : [''];
    return titles
      .map(title => ({ title, slabs: activePriceSlabs(product, title) }))
      .filter(({ slabs }) => slabs.length);
  });
}
