import { Component, DestroyRef, effect, inject, input, signal } from '@angular/core';
import type { Product } from '#domain/product/product';
import { Bus } from '#app/bus/bus';
import { RatingComponent } from '#app/components/rating/rating.component';
import type { FieldError } from '#app/components/ui/field-error/field-error.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { IonContent } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import type { OptionalInput } from '#app/platform/navigation/page-inputs';
import type { DialogTone } from '#app/services/dialogs/dialog-options';
import { Dialogs } from '#app/services/dialogs/dialogs';
import type { RatingDraft } from '#app/services/rating/rating.topics';

/** A modal in which a customer rates a product that they received. Opened from an order, it returns "order-product". */
@Component({
  selector: 'app-rate-product',
  imports: [IonContent, LoadingStateComponent, ModalHeaderComponent, RatingComponent, TranslatePipe],
  template: `
    <app-modal-header [headerTxt]="'RATE_PRODUCT.header_text' | translate" />
    @if (state() === 'editing' || state() === 'saving') {
      <app-rating type="product" [stars]="rating()" [error]="error()" (rateEvent)="rate($event)">
        <header>
          @if (product()?.coverPic?.url; as url) {
            <img [src]="product()?.coverPic?.thumb || url" alt="" width="56" height="56" />
          }
          <bdi>{{ product()?.prodName }}</bdi>
        </header>
      </app-rating>
    } @else {
      <ion-content>
        @if (state() === 'checking') {
          <app-loading-state for="rating:checkProductBought" (retry)="checkProductBought()" />
        }
      </ion-content>
    }
  `,
  styles: `
    header {
      display: flex;
      align-items: center;
      gap: var(--space-m);
      padding-block-end: var(--space-l);
      font-weight: 600;
    }
    img {
      border-radius: var(--radius-m);
      background: var(--color-background);
      object-fit: contain;
    }
  `,
})
export default class RateProductPage {
  /** The product that the rating is stored under. For an option, that is its base product. */
  readonly parentProductId = input('');
  readonly product = input<Pick<Product, 'prodName' | 'coverPic'>>();
  /** The initial number of stars. */
  readonly rating: OptionalInput<number> = input(5);
  /** The order line that is rated: its index, and the order's document id. */
  readonly productIndex: OptionalInput<number> = input(-1);
  readonly orderId: OptionalInput<string> = input('');

  private readonly bus = inject(Bus);
  private readonly closeModal = modalCloser();
  private readonly destroyRef = inject(DestroyRef);
  private readonly labels = inject(LabelService).labels;
  private readonly dialogs = inject(Dialogs);

  protected readonly state = signal<'checking' | 'refused' | 'editing' | 'saving'>('checking');
  protected readonly error = signal<FieldError<'userName'> | undefined>(undefined);

  constructor() {
    effect(() => void this.checkProductBought());
  }

  /** The loading state reports a failure. */
  protected async checkProductBought(): Promise<void> {
    const { result } = await this.bus.request('rating:checkProductBought', this.parentProductId());
    if (!result || this.state() !== 'checking' || this.destroyRef.destroyed) return;
    const { product_cant_review, product_already_reviewed } = this.labels.RATE_PRODUCT;
    if (!result.isBought) await this.refuse(product_cant_review);
    else if (result.isReviewed) await this.refuse(product_already_reviewed);
    else this.state.set('editing');
  }

  protected async rate(draft: RatingDraft): Promise<void> {
    if (!draft.userName)
      return this.error.set({ field: 'userName', message: this.labels.RATE_PRODUCT.enter_public_name });
    if (this.state() === 'saving') return; // a second tap
    this.state.set('saving');
    await this.dialogs.presentLoading();
    const { succeeded, error } = await this.bus.request(
      'rating:submitRating',
      draft,
      this.parentProductId(),
      this.productIndex(),
      this.orderId(),
    );
    if (succeeded) return this.closeWith(this.labels.RATE_PRODUCT.thanks_for_rating, 'success');
    this.state.set('editing');
    await this.dialogs.presentFailure(error);
  }

  private refuse(message: string): Promise<void> {
    this.state.set('refused');
    return this.closeWith(message, 'info');
  }

  private async closeWith(message: string, tone: DialogTone): Promise<void> {
    await this.dialogs.presentFinalResult(message, tone);
    await this.closeModal(this.orderId() ? 'order-product' : '');
  }
}
