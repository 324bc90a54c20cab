import { Component, computed, inject } from '@angular/core';
import { packName } from '#domain/pricing/pack';
import { imageUrl } from '#domain/product/image';
import type { PriceListEntry } from '#domain/product/product';
import { PriceComponent } from '#app/components/ui/price/price.component';
import { ProductActions } from '#app/components/catalog/product-card/product-actions';
import { QuantityPrompt } from '#app/components/ui/quantity-stepper/quantity-prompt';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { IonButton, IonIcon, IonLabel } from '#app/platform/ionic';
import { IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { PriceDisplay } from '#app/services/shared/price-display';
import { SharedProducts } from '#app/services/shared/shared-products';
import { ProductDetailsState } from './product-details.state.ts';

/** Shows the price, the quantity stepper and the pack selector. */
@Component({
  selector: 'app-purchase-box',
  imports: [
    IonButton,
    IonIcon,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    PriceComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
  templateUrl: './purchase-box.component.html',
  styleUrl: './purchase-box.component.css',
})
export class PurchaseBoxComponent {
  protected readonly actions = inject(ProductActions);
  protected readonly state = inject(ProductDetailsState);
  protected readonly products = inject(SharedProducts);
  private readonly display = inject(PriceDisplay);
  private readonly modalPages = inject(ModalPages);
  private readonly quantityPrompt = inject(QuantityPrompt);

  protected readonly data = computed(() => this.state.data()!);
  protected readonly hasSlabs = computed(() => this.display.isPriceSlabsAvailable(this.data()));
  protected readonly isPieces = computed(
    () => this.data().isPriceList && this.data().variantType === 'pieces',
  );
  /** Packs show the price of one pack; other products show the total for the selected quantity. */
  protected readonly priceMultiplier = computed(() => (this.data().isPriceList ? 1 : this.state.quantity()));
  protected readonly maxQuantity = this.state.maxQuantity;
  protected readonly lowStockQuantity = computed(() => this.products.showQtyLeftMsg(this.state.stock()));

  protected readonly packName = packName;

  protected packImageUrl({ images = [] }: PriceListEntry): string | undefined {
    return images.length ? imageUrl(images[0], 0) : undefined;
  }

  protected async onClickQty(): Promise<void> {
    const quantity = await this.quantityPrompt.ask();
    if (!quantity) return;
    const { maxQty, stopWhenNoQty } = this.data();
    if (quantity <= (stopWhenNoQty ? this.maxQuantity() : maxQty || Infinity))
      this.state.quantity.set(quantity);
    else this.actions.showMaxQuantityToast();
  }

  protected openPriceSlabs(): void {
    const componentProps = { product: this.data() };
    void this.modalPages.open('price-slabs', { cssClass: 'auto-height', componentProps });
  }
}
