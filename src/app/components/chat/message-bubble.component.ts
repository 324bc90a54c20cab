/*
 * Presents a message by deriving what the template needs from the message and the viewer's side.
 * The derived values are computed signals, so they follow when the message is replaced, for
 * example once its stored version takes the place of the local copy. Image presses and the choice
 * to retry or discard go out as outputs, which leaves the viewer and the pending queue to the
 * parent.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import type { ChatMessage, ChatSide } from '#domain/chat/chat-message';
import type { StoredImage } from '#domain/product/image';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { PendingMessage } from '#app/services/chat/pending-messages';
import { LinkedTextComponent } from '../ui/linked-text/linked-text.component.ts';
import { TimeAgoComponent } from '../ui/time-ago/time-ago.component.ts';
import { MessageActions } from './message-actions.ts';
import { MessageImagesComponent } from './message-images.component.ts';
import { OrderNoteComponent } from './order-note.component.ts';

/** One message of any type, as either side sees it. */
@Component({
  selector: 'app-message-bubble',
  imports: [
    IonButton,
    IonIcon,
    LinkedTextComponent,
    MessageImagesComponent,
    OrderNoteComponent,
    TimeAgoComponent,
    TranslatePipe,
  ],
  templateUrl: './message-bubble.component.html',
  styleUrl: './message-bubble.component.css',
  host: { '[class.own]': 'isOwn()', '[class.failed]': "state() === 'failed'" },
})
export class MessageBubbleComponent {
  readonly message = input.required<ChatMessage>();
  /** The viewer's side. */
  readonly side = input.required<ChatSide>();
  /** Set while the message exists only on this device. */
  readonly state = input<PendingMessage['state']>();
  readonly openImage = output<StoredImage>();
  readonly openAllImages = output<readonly StoredImage[]>();
  readonly retry = output();
  readonly discard = output();

  protected readonly actions = inject(MessageActions);
  /**
   * Ownership is relative to the viewer: a message whose author is 'user' is own when side is
   * 'user', and not own for the other side.
   */
  protected readonly isOwn = computed(() => this.message().author === this.side());
  /**
   * Not every message type has a text. The in check narrows the union, and a type without the
   * field gives undefined.
   */
  protected readonly text = computed(() => {
    const message = this.message();
    return 'message' in message ? message.message : undefined;
  });
  /**
   * Gives an empty array both for a type without images and for one whose images are unset, so
   * readers need no check.
   */
  protected readonly images = computed(() => {
    const message = this.message();
    return ('images' in message && message.images) || [];
  });
}
