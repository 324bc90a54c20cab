/*
 * Shows an order's status change as a headline with a coloured dot, the order number and up to two
 * buttons. The status selects an entry of a fixed table, which supplies the label, the colour and
 * the optional second button. The author matters only for a cancellation, and the viewer's side
 * decides whether the payment button appears. Presses go to the shared message actions, which do
 * the navigation.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { ChatSide, OrderNoteStatus, OrderStatusMessage } from '#domain/chat/chat-message';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { Tone } from '../ui/status-chip/status-chip.component.ts';
import { MessageActions } from './message-actions.ts';

/**
 * How one status is presented. The template reads this instead of the status, so a new status
 * needs an entry in the table and no change to the markup.
 */
interface NoteStyle {
  headline: LabelKey;
  /**
   * Becomes the name of a CSS custom property: 'warn' colours the dot with var(--warn), so each
   * tone needs a property of that name.
   */
  tone: Tone;
  /**
   * The second button, next to the one that views the order. 'pay' shows only to the 'user' side,
   * 'track' to both sides. Without an action there is just the view button.
   */
  action?: 'pay' | 'track';
}

/**
 * The Record type makes the compiler demand an entry for each OrderNoteStatus. The keys have to
 * match the status values exactly, including the lower-case start of deliveryStarted and
 * newMessage.
 */
const noteStyles: Readonly<Record<OrderNoteStatus, NoteStyle>> = {
  Pending: { headline: 'CHAT_BOT.new_order_placed', tone: 'warn' },
  Confirmed: {
    headline: 'CHAT_BOT.your_order_is_confirmed_please_do_the_payment',
    tone: 'good',
    action: 'pay',
  },
  PaymentRequest: { headline: 'CHAT_BOT.please_do_the_payment_of_your_order', tone: 'warn', action: 'pay' },
  PaymentMsg: { headline: 'CHAT_BOT.payment_is_successful', tone: 'good' },
  PaymentProof: { headline: 'PAYMENT.proof_sent', tone: 'warn' },
  PaymentNotReceived: { headline: 'ORDER_DETAILS.payment_not_received', tone: 'bad' },
  deliveryStarted: {
    headline: 'CHAT_BOT.delivery_has_started_for_this_order',
    tone: 'info',
    action: 'track',
  },
  newMessage: { headline: 'CHAT_BOT.new_messages', tone: 'info' },
  Dispatched: { headline: 'CHAT_BOT.your_order_is_dispatched', tone: 'info' },
  Delivered: { headline: 'CHAT_BOT.your_order_is_delivered', tone: 'good' },
  Rejected: { headline: 'CHAT_BOT.your_order_is_rejected', tone: 'bad' },
  Cancelled: { headline: 'CHAT_BOT.your_order_is_cancelled', tone: 'bad' },
  Returned: { headline: 'CHAT_BOT.your_order_is_returned', tone: 'good' },
};

/**
 * Replaces the table's entry when the customer cancelled. It is kept outside the table because the
 * status is 'Cancelled' in both cases and only the author differs.
 */
const cancelledByCustomer: NoteStyle = { headline: 'CHAT_BOT.order_is_cancelled', tone: 'bad' };

/** The content of a message about an order: what happened, the order number, and buttons that lead on. */
@Component({
  selector: 'app-order-note',
  imports: [IonButton, TranslatePipe],
  template: `
    @let message = note();
    @if (style(); as style) {
      <strong [style.--tone]="'var(--' + style.tone + ')'">{{ style.headline | translate }}</strong>
    }
    <p>
      {{ 'CHAT_BOT.order_id' | translate }}:
      <bdi>{{ orderIdPrefix }}{{ message.orderId }}</bdi>
    </p>
    <div>
      <ion-button fill="outline" size="small" (click)="actions.onClickViewOrder(message.orderId, side())">
        {{ 'CHAT_BOT.view_order' | translate }}
      </ion-button>
      @if (style()?.action === 'pay' && side() === 'user') {
        <ion-button size="small" (click)="actions.onClickDoPayment(message.orderId)">
          <span class="sentence-case">{{ 'CHAT_BOT.do_payment' | translate }}</span>
        </ion-button>
      } @else if (style()?.action === 'track') {
        <ion-button size="small" (click)="actions.onClickTrackOrder(message, side())">
          {{ 'CHAT_BOT.track_order' | translate }}
        </ion-button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    strong::before {
      content: '';
      display: inline-block;
      inline-size: 8px;
      block-size: 8px;
      margin-inline-end: 6px;
      border-radius: var(--radius-full);
      background: var(--tone);
      vertical-align: 1px;
    }
    p {
      margin-block: 2px var(--space-s);
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    div {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-s);
    }
    ion-button {
      margin: 0;
    }
  `,
})
export class OrderNoteComponent {
  readonly note = input.required<OrderStatusMessage>();
  readonly side = input.required<ChatSide>();

  protected readonly actions = inject(MessageActions);
  /**
   * For display only: the actions receive the bare orderId, without this prefix.
   */
  protected readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  /**
   * 'Cancelled' by 'user' gives the label order_is_cancelled, and by another author
   * your_order_is_cancelled. The type allows undefined because message data may hold a status the
   * table lacks; the note then drops the headline and second button but keeps the order number and
   * the view button.
   */
  protected readonly style = computed((): NoteStyle | undefined => {
    const { status, author } = this.note();
    return status === 'Cancelled' && author === 'user' ? cancelledByCustomer : noteStyles[status];
  });
}
