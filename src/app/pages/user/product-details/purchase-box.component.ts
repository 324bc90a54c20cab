import { Component, computed, inject } from '@angular/core';
import { IonButton, IonIcon, IonLabel, IonSegment, IonSegmentButton } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { packName } from '#domain/pricing/pack';
import { imageUrl } from '#domain/product/image';
import type { PriceListEntry } from '#domain/product/product';
import { maxPurchasable } from '#domain/product/stock';
import { PriceComponent } from '#app/components/ui/price/price.component';
import { ProductActions } from '#app/components/catalog/product-card/product-actions';
import { QuantityPrompt } from '#app/components/ui/quantity-stepper/quantity-prompt';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { PriceDisplay } from '#app/services/shared/price-display';
import { SharedProducts } from '#app/services/shared/shared-products';
import { ProductDetailsState } from './product-details.state.ts';

/** What it costs, how many, and in which pack. */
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
  protected readonly shown = inject(ProductDetailsState);
  protected readonly products = inject(SharedProducts);
  private readonly display = inject(PriceDisplay);
  private readonly modalPages = inject(ModalPages);
  private readonly question = inject(QuantityPrompt);

  protected readonly data = computed(() => this.shown.data()!);
  protected readonly hasSlabs = computed(() => this.display.isPriceSlabsAvailable(this.data()));
  protected readonly isPieces = computed(
    () => this.data().isPriceList && this.data().variantType === 'pieces',
  );
  /** A pack has its price; of single things all together count. */
  protected readonly pieces = computed(() => (this.data().isPriceList ? 1 : this.shown.quantity()));
  protected readonly most = computed(() => maxPurchasable(this.data(), this.shown.stock()));
  protected readonly left = computed(() => this.products.showQtyLeftMsg(this.shown.stock()));

  protected readonly packName = packName;

  protected pictureOf({ images = [] }: PriceListEntry): string | undefined {
    return images.length ? imageUrl(images[0], 0) : undefined;
  }

  protected async onClickQty(): Promise<void> {
    const quantity = await this.question.ask();
    if (!quantity) return;
    const { maxQty, stopWhenNoQty } = this.data();
    if (quantity <= (stopWhenNoQty ? this.most() : maxQty || Infinity)) this.shown.quantity.set(quantity);
    else this.actions.sayThatNoMoreFit();
  }

  protected openPriceSlabs(): void {
    const componentProps = { product: this.data() };
    void this.modalPages.ask('price-slabs', { cssClass: 'auto-height', componentProps });
  }
}
