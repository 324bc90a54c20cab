import { Component, inject, output } from '@angular/core';
import type { DeliveryMethod } from '#domain/delivery/delivery-methods';
import { DeliverySlotComponent } from '#app/components/order/delivery-slot/delivery-slot.component';
import { InstantTimePipe } from '#app/components/ui/pipes/instant-time.pipe';
import { ShopDatePipe } from '#app/components/ui/pipes/shop-date.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonLabel } from '#app/platform/ionic';
import { IonSegment, IonSegmentButton, IonSelect, IonSelectOption } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { CheckoutState } from './checkout.state.ts';

const METHOD_LABELS: Record<DeliveryMethod, LabelKey> = {
  delivery: 'ORDER_SUMMARY.delivery_schedule',
  instant: 'ORDER_SUMMARY.instant',
  estimated: 'ORDER_SUMMARY.regular_delivery',
  default_delivery: 'ORDER_SUMMARY.delivery',
  pickup: 'ORDER_SUMMARY.store_pickup',
};

/** Lets the customer choose the delivery option, method and time. */
@Component({
  selector: 'app-delivery-choice',
  imports: [
    CurrencyPipe,
    DeliverySlotComponent,
    InstantTimePipe,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSelect,
    IonSelectOption,
    RichLabelComponent,
    ShopDatePipe,
    TranslatePipe,
  ],
  templateUrl: './delivery-choice.component.html',
  styleUrl: './delivery-choice.component.css',
})
export class DeliveryChoiceComponent {
  /** Each delivery option has its own charge, so the page must request a new quote. */
  readonly optionChanged = output();

  protected readonly checkout = inject(CheckoutState);
  protected readonly methodLabels = METHOD_LABELS;

  protected changeDeliveryType(method: DeliveryMethod): void {
    if (method === this.checkout.method()) return;
    this.checkout.coupon.set(undefined);
    this.checkout.chosenMethod.set(method);
    this.checkout.chosenTime.set({});
  }

  protected changeCustomDeliveryOption(id: string): void {
    this.checkout.deliveryOption.set(id);
    this.checkout.chosenMethod.set(undefined);
    this.optionChanged.emit();
  }
}
