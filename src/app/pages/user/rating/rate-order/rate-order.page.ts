import { Component, inject, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { Bus } from '#app/bus/bus';
import { RatingComponent } from '#app/components/rating/rating.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { Dialogs } from '#app/services/dialogs/dialogs';
import type { RatingDraft } from '#app/services/rating/rating.topics';

/** A modal in which a customer rates a whole order. It returns the saved rating. */
@Component({
  selector: 'app-rate-order',
  imports: [ModalHeaderComponent, RatingComponent, TranslatePipe],
  template: `
    <app-modal-header [headerTxt]="'RATE_ORDER.header_text' | translate" />
    <app-rating type="order" (rateEvent)="rate($event)" />
  `,
})
export default class RateOrderPage {
  /** The order's document id. */
  readonly orderId = input('');

  private readonly bus = inject(Bus);
  private readonly closeModal = modalCloser();
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private isSaving = false;

  protected async rate({ rating, review, photos }: RatingDraft): Promise<void> {
    if (this.isSaving) return; // a second tap
    this.isSaving = true;
    await this.dialogs.presentLoading();
    const draft = { rating, review, photos };
    const { succeeded, error } = await this.bus.request('rating:submitOrderRating', draft, this.orderId());
    this.isSaving = false;
    if (!succeeded) return this.dialogs.presentFailure(error);
    await this.dialogs.presentSuccess(this.labels.labels.RATE_ORDER.thanks_for_rating);
    await this.closeModal({ ...draft, createdAt: new Date() } satisfies Order['rating']);
  }
}
