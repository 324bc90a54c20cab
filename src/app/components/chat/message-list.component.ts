import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { arrowDown } from 'ionicons/icons';
import type { ChatMessage, ChatSide } from '#domain/chat/chat-message';
import type { StoredImage } from '#domain/product/image';
import { IonButton, IonIcon, IonSpinner } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import type { MessageEntry } from '#app/services/chat/chat.topics';
import { PendingMessages, type PendingMessage } from '#app/services/chat/pending-messages';
import { EmptyStateComponent } from '../ui/empty-state/empty-state.component.ts';
import type { OlderMessages } from './conversation.ts';
import { MessageBubbleComponent } from './message-bubble.component.ts';

/** Older messages are requested this far before the user reaches the top. */
const PREFETCH_DISTANCE_PX = 600;

/** Within this distance of the end, the view follows incoming messages. */
const FOLLOW_DISTANCE_PX = 120;

type Row = MessageEntry & Partial<Pick<PendingMessage, 'state'>>;

const imagesOf = (message: ChatMessage) => ('images' in message && message.images) || [];

/** The scrolling list of a thread: its stored messages, then those still being sent. Projected content shows while loading. */
@Component({
  selector: 'app-message-list',
  imports: [EmptyStateComponent, IonButton, IonIcon, IonSpinner, MessageBubbleComponent, TranslatePipe],
  template: `
    <div #scroller class="scroller" tabindex="0" (scroll)="handleScroll()">
      <div class="messages" role="log" [attr.aria-label]="'ADMIN_HOME.header_text' | translate">
        @if (older() !== 'none') {
          <p class="older">
            @if (older() === 'exhausted') {
              {{ 'CHAT_BOT.no_more_messages' | translate }}
            } @else if (older() === 'failure') {
              <ion-button fill="outline" size="small" (click)="loadOlder.emit()">
                {{ 'SHARED.retry' | translate }}
              </ion-button>
            } @else {
              <ion-spinner name="dots" aria-hidden="true" />
            }
          </p>
        }
        @for (row of rows(); track row.id) {
          <app-message-bubble
            [message]="row.msgData"
            [side]="side()"
            [state]="row.state"
            (openImage)="imageZoom($event)"
            (openAllImages)="openViewer($event, 0)"
            (retry)="pending.retry(row.id)"
            (discard)="pending.discard(row.id)"
          />
        }
      </div>
      @if (messages() && !rows().length) {
        <app-empty-state icon="chatbubbles-outline" [title]="'ADMIN_HOME.no_messages' | translate" />
      }
      <div class="loading"><ng-content /></div>
    </div>
    @if (hasNewMessages()) {
      <ion-button class="new-messages" size="small" shape="round" (click)="scrollToEnd()">
        <ion-icon slot="start" [icon]="downIcon" aria-hidden="true" />
        {{ 'CHAT_BOT.new_messages' | translate }}
      </ion-button>
    }
  `,
  styles: `
    :host {
      position: relative;
      flex: 1;
      min-block-size: 0;
      background: var(--color-background);
    }
    /* A reversed column measures its scroll position from the end: it opens there, and older pages do not move it. */
    .scroller {
      display: flex;
      flex-direction: column-reverse;
      block-size: 100%;
      padding-inline: max(var(--page-margin), (100% - var(--page-width)) / 2 + var(--page-margin));
      outline-offset: -2px;
      overflow-y: auto;
      overscroll-behavior: contain;
    }
    .messages {
      display: flex;
      flex: none;
      flex-direction: column;
      gap: var(--space-s);
      padding-block: var(--space-m);
    }
    .older {
      display: grid;
      place-items: center;
      min-block-size: var(--touch-target);
      margin: 0;
      overflow-anchor: none; /* otherwise the view would follow this row to the top of each new page */
      color: var(--color-text-muted);
      font-size: var(--text-s);
    }
    app-empty-state,
    .loading {
      margin-block: auto;
    }
    .loading:empty {
      display: none;
    }
    .new-messages {
      position: absolute;
      inset-block-end: var(--space-m);
      inset-inline: 0;
      inline-size: fit-content;
      margin: 0 auto;
    }
  `,
})
export class MessageListComponent {
  /** The stored messages, oldest first. Undefined while loading. */
  readonly messages = input.required<readonly MessageEntry[] | undefined>();
  /** The collection of the messages. */
  readonly thread = input.required<string>();
  /** The viewer's side, whose messages stand at the end edge. */
  readonly side = input.required<ChatSide>();
  readonly older = input<OlderMessages>('none');
  readonly loadOlder = output();

  protected readonly downIcon = arrowDown;
  /** A message has arrived below the view while the user reads older ones. */
  protected readonly hasNewMessages = signal(false);
  protected readonly pending = inject(PendingMessages);
  private readonly outgoing = computed(() => this.pending.inThread(this.thread()));

  /** An image message that is still uploading is shown only on the sender's device, from its local copy. */
  protected readonly rows = computed((): readonly Row[] => {
    const localCopies = new Map(this.outgoing().map(message => [message.id, message]));
    const stored = (this.messages() ?? []).flatMap(entry => {
      const localCopy = localCopies.get(entry.id);
      localCopies.delete(entry.id);
      return entry.msgData.published ? entry : (localCopy ?? []);
    });
    return [...stored, ...localCopies.values()];
  });

  private readonly modalPages = inject(ModalPages);
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private lastOutgoingCount = 0;
  private announcedUntil = 0;
  private isNearEnd = true;

  constructor() {
    afterRenderEffect(() => {
      const count = this.outgoing().length;
      if (count > this.lastOutgoingCount) this.scrollToEnd();
      this.lastOutgoingCount = count;
    });
    afterRenderEffect(() => this.revealIncoming());
    // The loaded messages may not fill a tall screen, which then never scrolls.
    afterRenderEffect(() => this.loadOlderNearTop());
  }

  protected handleScroll(): void {
    this.isNearEnd = Math.abs(this.scroller().nativeElement.scrollTop) < FOLLOW_DISTANCE_PX;
    if (this.isNearEnd) this.hasNewMessages.set(false);
    this.loadOlderNearTop();
  }

  protected scrollToEnd(): void {
    this.scroller().nativeElement.scrollTop = 0;
    this.hasNewMessages.set(false);
  }

  /** An incoming message already counts as read, so it must not go unnoticed. */
  private revealIncoming(): void {
    const stored = (this.messages() ?? []).map(({ msgData }) => msgData);
    const incoming = stored.findLast(({ author, published }) => published && author !== this.side());
    // Without an incoming message, the oldest one marks the time before which nothing is new.
    const time = (incoming ?? stored[0])?.createdAt.getTime() ?? 0;
    if (time <= this.announcedUntil) return;
    this.announcedUntil = time;
    if (!incoming) return;
    if (this.isNearEnd || !this.scroller().nativeElement.scrollTop) this.scrollToEnd();
    else this.hasNewMessages.set(true);
  }

  private loadOlderNearTop(): void {
    if (this.older() !== 'more') return;
    const { clientHeight, scrollHeight, scrollTop } = this.scroller().nativeElement;
    const distanceToTop = scrollHeight - clientHeight - Math.abs(scrollTop);
    if (clientHeight && distanceToTop < PREFETCH_DISTANCE_PX) this.loadOlder.emit();
  }

  /** Opens the viewer on all images of the loaded messages, at this one. */
  protected imageZoom(image: StoredImage): void {
    const images = this.rows().flatMap(({ msgData }) => imagesOf(msgData));
    this.openViewer(images, images.indexOf(image));
  }

  protected openViewer(imgs: readonly StoredImage[], index: number): void {
    void this.modalPages.showImages(imgs, index);
  }
}
