import { Component, computed, effect, inject, input, signal } from '@angular/core';
import type { ChatSide } from '#domain/chat/chat-message';
import { orderMessagesPath } from '#domain/chat/order-message';
import { MessageComposerComponent } from '#app/components/chat/message-composer.component';
import { MessageListComponent } from '#app/components/chat/message-list.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import type { OptionalInput } from '#app/platform/navigation/page-inputs';
import type { MessageEntry } from '#app/services/chat/chat.topics';
import { OrderMessages } from '#app/services/chat/order-messages';

/** A modal with the message thread about one order. */
@Component({
  selector: 'app-order-chat',
  imports: [LoadingStateComponent, MessageComposerComponent, MessageListComponent, ModalHeaderComponent],
  template: `
    <app-modal-header [headerTxt]="'Order Chat (ORD:' + orderId() + ')'" />
    <app-message-list [messages]="msgs()" [thread]="thread()" [side]="side()">
      @if (!msgs()) {
        <app-loading-state (retry)="attempt.update(count => count + 1)" />
      }
    </app-message-list>
    <app-message-composer [enterSends]="side() === 'user'" (sendText)="sendMessage($event)" />
  `,
  host: { '(document:visibilitychange)': 'markRead()' },
})
export default class OrderChatPage {
  readonly orderDocId = input('');
  /** The order number. */
  readonly orderId = input<number | string | null>('');
  /** The order's customer. */
  readonly userId = input('');
  /** "admin" when staff answer. */
  readonly side: OptionalInput<ChatSide> = input<ChatSide>('user');

  protected readonly msgs = signal<readonly MessageEntry[] | undefined>(undefined);
  /** Counts how often the thread was requested. */
  protected readonly attempt = signal(0);
  protected readonly thread = computed(() => orderMessagesPath(this.orderDocId()));

  private readonly orderMessages = inject(OrderMessages);

  constructor() {
    effect(onCleanup => {
      this.attempt();
      if (!this.orderDocId()) return this.msgs.set([]);
      const subscription = this.orderMessages.getOrderMessages(this.orderDocId(), messages => {
        this.msgs.set(messages);
        this.markRead();
      });
      onCleanup(() => subscription.stop());
    });
  }

  /** Messages that arrive while the app is in the background stay unread until the user comes back. */
  protected markRead(): void {
    const side = this.side();
    if (document.hidden || !this.msgs()?.some(({ msgData }) => msgData.author !== side)) return;
    this.orderMessages.markRead(this.orderDocId(), side);
  }

  protected sendMessage(msg: string): void {
    void this.orderMessages.addOrderMessages(this.orderDocId(), {
      author: this.side(),
      msg,
      userId: this.userId(),
    });
  }
}
