import { TitleCasePipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { isStorePickup } from '#domain/order/destination';
import type { Order } from '#domain/order/order';
import { orderBalance, owedByHand, paymentSplit, usedPaymentMode } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonIcon } from '#app/platform/ionic';
import type { LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ThumbnailsComponent } from '../../ui/images/thumbnails.component.ts';
import type { OrderAudience } from '../order-audience.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/**
 * How an order was paid, the cash that is due, and what goes back to the customer. Shows nothing if none applies. Projected
 * content goes last, and an element with `slot="end"` next to the heading.
 */
@Component({
  selector: 'app-order-payment-info',
  imports: [CurrencyPipe, IonIcon, OrderSectionComponent, ThumbnailsComponent, TitleCasePipe, TranslatePipe],
  templateUrl: './order-payment-info.component.html',
  styleUrl: '../order-card.css',
})
export class OrderPaymentInfoComponent {
  readonly order = input.required<Order>();
  readonly audience = input<OrderAudience>('customer');

  private readonly balance = computed(() => orderBalance(this.order()));
  protected readonly isPaid = computed(() => this.balance().isPaid);
  /** Staff and customers see the proof of a manual payment instead. Agents do not get it. */
  protected readonly showsOnlyProof = computed(() => {
    const { mode, screenshot } = this.order().payment;
    return mode === 'upiManual' && !!screenshot;
  });
  /** What the order was paid with. Gateways have the same name in every language. */
  protected readonly usedMode = computed((): LabelOrText | undefined => {
    const mode = usedPaymentMode(this.order());
    if (mode === 'cash') return 'SHARED.cash';
    if (mode === 'wallet') return 'ADMIN_CHAT.wallet';
    if (mode === 'upiManual') return 'SHARED.upi_manual';
    // A proof that was sent for a paid order names its own option, too.
    const optionName = mode === 'custom' && this.order().payment.optionName;
    return mode ? { text: optionName || mode.replace(/^./, letter => letter.toUpperCase()) } : undefined;
  });
  protected readonly cashToCollect = computed(() => this.balance().cashToCollect);
  /** Whether the cash is collected in the store, and not by a delivery agent. */
  protected readonly isStorePickup = computed(() => isStorePickup(this.order()));
  /** Customers read it in the price card, next to their pay button. */
  protected readonly unpaid = computed(() =>
    this.audience() === 'staff' && !this.cashToCollect() ? this.balance().due : 0,
  );
  protected readonly partialAmount = computed(() => paymentSplit(this.order()).online);
  /** The refund for unavailable items is shown with them. */
  protected readonly refunds = computed(() => {
    const refunded = this.order().ledger?.refunded ?? {};
    const { onReturn = 0, onCancellation = 0, secondPayment = 0, byHand = 0 } = refunded;
    return { toWallet: roundMoney(onReturn + onCancellation + secondPayment), byHand };
  });
  protected readonly owedByHand = computed(() => owedByHand(this.order()));
  /** Staff can record money that arrives after the order was called off. */
  protected readonly isVoidUnpaid = computed(() => {
    const { toWallet, byHand } = this.refunds();
    return voidedStatuses.includes(this.order().status) && !(toWallet + byHand + this.owedByHand());
  });
}
