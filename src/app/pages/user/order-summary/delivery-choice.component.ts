import { CurrencyPipe } from '@angular/common';
import { Component, inject, output } from '@angular/core';
import { IonLabel, IonSegment, IonSegmentButton, IonSelect, IonSelectOption } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { WayOfDelivery } from '#domain/delivery/ways-of-delivery';
import { DeliverySlotComponent } from '../../../components/delivery-slot/delivery-slot.component.ts';
import { LocalDatePipe } from '../../../components/dates/local-date.pipe.ts';
import { Checkout } from './checkout.ts';

const names: Record<WayOfDelivery, string> = {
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

  protected readonly checkout = inject(Checkout);
  protected readonly nameOf = (way: WayOfDelivery) => `ORDER_SUMMARY.${names[way]}`;

  protected changeDeliveryType(way: WayOfDelivery): void {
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
