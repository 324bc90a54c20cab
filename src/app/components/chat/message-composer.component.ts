/*
 * Takes a text or photos from the user and hands them to the parent through outputs; it sends
 * nothing itself. The text lives in the textarea's DOM value, and a signal mirrors only whether
 * there is any, which switches the two buttons. Typing and clearing both go through the same
 * handler, which keeps that signal and the height of the box in step with the value. The Send
 * button, Ctrl or Meta with Enter, and on a desktop plain Enter all end in the same send method.
 */
import {
  afterNextRender,
  booleanAttribute,
  Component,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { send } from 'ionicons/icons';
import { MAX_MESSAGE_LENGTH } from '#domain/chat/chat-message';
import { acceptsSuggestion } from '#app/platform/device/accepts-suggestion';
import { isDesktop } from '#app/platform/device/desktop';
import { IonFooter, IonIcon } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ImagePicker } from '#app/services/shared/image-picker';
import { findExcessLength } from '../ui/field-error/excess-length.ts';

/** The input bar of a chat: an optional photo button, a text box that grows with its content, and Send. */
@Component({
  selector: 'app-message-composer',
  imports: [IonFooter, IonIcon, TranslatePipe],
  template: `
    <ion-footer>
      <div class="bar">
        @if (canAttach()) {
          <button
            type="button"
            class="bare-button"
            [attr.aria-label]="'BROADCAST_MSG.add_images' | translate"
            [disabled]="hasText()"
            (click)="pickImages()"
          >
            <ion-icon name="camera-outline" aria-hidden="true" />
          </button>
        }
        <textarea
          #box
          rows="1"
          [dir]="hasText() ? 'auto' : ''"
          [placeholder]="'CHAT_BOT.type_a_message' | translate"
          [attr.aria-label]="'CHAT_BOT.type_a_message' | translate"
          (input)="handleInput()"
          (keydown.enter)="handleEnter($event)"
          (keydown.control.enter)="sendMessage()"
          (keydown.meta.enter)="sendMessage()"
        ></textarea>
        <!-- Preventing the default of mousedown keeps the focus in the text box, and so the keyboard open. -->
        <button
          type="button"
          class="bare-button send"
          aria-keyshortcuts="Control+Enter Meta+Enter"
          [attr.aria-label]="'BROADCAST_MSG.send' | translate"
          [disabled]="!hasText()"
          (mousedown)="$event.preventDefault()"
          (click)="sendMessage()"
        >
          <ion-icon [icon]="sendIcon" flipRtl="true" aria-hidden="true" />
        </button>
      </div>
    </ion-footer>
  `,
  styles: `
    :host {
      display: contents;
    }
    .bar {
      display: flex;
      align-items: end;
      gap: var(--space-xs);
      padding: var(--space-s);
      padding-block-end: calc(var(--space-s) + var(--ion-safe-area-bottom, 0px));
    }
    /* The tab bar below already covers the safe area. */
    :host-context(ion-tabs) .bar {
      padding-block-end: var(--space-s);
    }
    textarea {
      flex: 1;
      min-inline-size: 0;
      max-block-size: 7.5rem;
      padding: 11px 14px;
      border: 0;
      border-radius: var(--radius-m);
      outline-offset: -2px;
      background: var(--color-background);
      font-size: 1rem;
      line-height: 1.375;
      resize: none;
    }
    textarea::placeholder {
      color: var(--color-text-muted);
    }
    button {
      font-size: 24px;
    }
    .send {
      color: var(--brand);
    }
    button:disabled {
      color: var(--color-inactive);
      cursor: default;
    }
  `,
})
export class MessageComposerComponent {
  /**
   * The transform lets a parent write the bare attribute canAttach to mean true.
   */
  readonly canAttach = input(false, { transform: booleanAttribute });
  /** With a mouse in a wide window, Enter sends the text and Shift+Enter starts a new line. */
  readonly enterSends = input(false);
  readonly sendText = output<string>();
  /** Emits JPEG data URLs. */
  readonly sendImages = output<readonly string[]>();

  protected readonly sendIcon = send;
  /**
   * Has to be updated after every change of the box's value, including changes made by code, or
   * the buttons show the wrong state.
   */
  protected readonly hasText = signal(false);

  /**
   * Can be read only once the view exists, so the constructor waits for the first render before it
   * uses the box.
   */
  private readonly box = viewChild.required<ElementRef<HTMLTextAreaElement>>('box');
  private readonly dialogs = inject(Dialogs);
  private readonly imagePicker = inject(ImagePicker);
  private readonly labels = inject(LabelService);

  constructor() {
    // On a phone, the focus would open the keyboard over the messages.
    afterNextRender(() => {
      const box = this.box().nativeElement;
      // Ionic keeps pages alive and fires this event on each entry, so the box regains the focus
      // when the user comes back. Without a surrounding .ion-page, no listener is added.
      box.closest('.ion-page')?.addEventListener('ionViewDidEnter', () => isDesktop() && box.focus());
    });
  }

  protected handleInput(): void {
    const box = this.box().nativeElement;
    this.hasText.set(box.value !== '');
    // The height is cleared before it is measured, because scrollHeight is never less than the
    // current height: without this the box would grow with each line but not shrink when lines are
    // deleted. The max-block-size in the styles still caps the result.
    box.style.blockSize = '';
    box.style.blockSize = `${box.scrollHeight}px`;
  }

  /**
   * Angular's keydown.enter matches only Enter without modifiers, so Shift+Enter does not get here
   * and Ctrl+Enter has its own binding. On an early return the key keeps its default effect.
   */
  protected handleEnter(event: Event): void {
    if (!this.enterSends() || !isDesktop() || acceptsSuggestion(event)) return;
    // The default action follows the handlers, so without this a line break would land in the box
    // that sending has just emptied.
    event.preventDefault();
    this.sendMessage();
  }

  protected sendMessage(): void {
    const box = this.box().nativeElement;
    // The keyboard shortcuts get here even while the Send button is disabled, so an empty box has
    // to be caught.
    if (!box.value) return;
    const problem = findExcessLength(this.labels, box.value, MAX_MESSAGE_LENGTH);
    // Returns before anything is emitted or cleared, so the user can shorten the text and try
    // again.
    if (problem) return void this.dialogs.presentToast(problem, 5000, 'above-footer');
    this.sendText.emit(box.value);
    box.value = '';
    // Setting value from code fires no input event, so the handler is called by hand to disable
    // Send, enable the photo button and shrink the box to one row.
    this.handleInput();
  }

  /**
   * Photos are emitted as soon as the picker hands them over, apart from any text; the photo
   * button is disabled while the box has text.
   */
  protected pickImages(): Promise<void> {
    return this.imagePicker.imageActionSheet(images => this.sendImages.emit(images));
  }
}
