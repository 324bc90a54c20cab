import { Component, inject, output } from '@angular/core';
import type { DeliveryMethod } from '#domain/delivery/delivery-methods';
import { DeliverySlotComponent } from '#app/components/order/delivery-slot/delivery-slot.component';
import { FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { InstantTimePipe } from '#app/components/ui/pipes/instant-time.pipe';
import { ShopDatePipe } from '#app/components/ui/pipes/shop-date.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonLabel } from '#app/platform/ionic';
import { IonSegment, IonSegmentButton, IonSelect, IonSelectOption } from '#app/platform/ionic-lazy';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { CheckoutState, METHOD_LABELS } from './checkout.state.ts';

/** Lets the customer choose the delivery option, method and time. */
@Component({
  selector: 'app-delivery-choice',
  imports: [
    CurrencyPipe,
    DeliverySlotComponent,
    FieldErrorComponent,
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
    this.checkout.chooseDelivery({ method, time: undefined, couponCode: undefined });
  }

  protected changeCustomDeliveryOption(deliveryOption: string): void {
    this.checkout.choices.update({
      deliveryOption,
      method: undefined,
      time: undefined,
      couponCode: undefined,
    });
    this.optionChanged.emit();
  }
}
