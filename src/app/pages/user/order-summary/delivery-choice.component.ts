import { CurrencyPipe } from '@angular/common';
import { Component, inject, output } from '@angular/core';
import { IonLabel, IonSegment, IonSegmentButton, IonSelect, IonSelectOption } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { DeliveryMethod } from '#domain/delivery/delivery-methods';
import { DeliverySlotComponent } from '#app/components/order/delivery-slot/delivery-slot.component';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { CheckoutState } from './checkout.ts';

const names: Record<DeliveryMethod, string> = {
  delivery: 'delivery_schedule',
  instant: 'instant',
  estimated: 'regular_delivery',
  default_delivery: 'delivery',
  pickup: 'store_pickup',
};

/** How the order reaches the shopper, and when. */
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
  /** It has a price of its own, so the order has to be priced anew. */
  readonly optionChanged = output();

  protected readonly checkout = inject(CheckoutState);
  protected readonly nameOf = (way: DeliveryMethod) => `ORDER_SUMMARY.${names[way]}`;

  protected changeDeliveryType(way: DeliveryMethod): void {
    if (way === this.checkout.way()) return;
    this.checkout.coupon.set(undefined);
    this.checkout.chosenWay.set(way);
    this.checkout.chosenTime.set({});
  }

  protected changeCustomDeliveryOption(id: string): void {
    this.checkout.deliveryOption.set(id);
    this.checkout.chosenWay.set(undefined);
    this.optionChanged.emit();
  }
}
