import { CurrencyPipe } from '@angular/common';
import { Component, inject, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { DeliveryMethod } from '#domain/delivery/delivery-methods';
import { DeliverySlotComponent } from '#app/components/order/delivery-slot/delivery-slot.component';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { IonLabel } from '#app/platform/ionic';
import { IonSegment, IonSegmentButton, IonSelect, IonSelectOption } from '#app/platform/ionic-lazy';
import { CheckoutState } from './checkout.state.ts';

const METHOD_LABELS: Record<DeliveryMethod, string> = {
  delivery: 'delivery_schedule',
  instant: 'instant',
  estimated: 'regular_delivery',
  default_delivery: 'delivery',
  pickup: 'store_pickup',
};

/** Lets the customer choose the delivery option, method and time. */
@Component({
  selector: 'app-delivery-choice',
  imports: [
    CurrencyPipe,
    DeliverySlotComponent,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSelect,
    IonSelectOption,
    LocalDatePipe,
    TranslatePipe,
  ],
  templateUrl: './delivery-choice.component.html',
  styleUrl: './delivery-choice.component.css',
})
export class DeliveryChoiceComponent {
  /** Each delivery option has its own charge, so the page must request a new quote. */
  readonly optionChanged = output();

  protected readonly checkout = inject(CheckoutState);
  protected readonly labelKey = (method: DeliveryMethod) => `ORDER_SUMMARY.${METHOD_LABELS[method]}`;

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
