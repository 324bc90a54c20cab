import { booleanAttribute, Component, inject, input, output } from '@angular/core';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';

/** Thumbnails of attached images. A tap opens an image full screen, and its close button removes it. */
@Component({
  selector: 'app-image-attachments',
  imports: [IonIcon, TranslatePipe],
  template: `
    @for (image of images(); track $index) {
      <span>
        <button type="button" [attr.aria-label]="'SHARED.view' | translate" (click)="imgZoom($index)">
          <img [src]="image" alt="" width="64" height="64" />
        </button>
        <button
          type="button"
          class="bare-button remove"
          [attr.aria-label]="'SHARED.delete' | translate"
          (click)="removed.emit($index)"
        >
          <ion-icon name="close" aria-hidden="true" />
        </button>
      </span>
    }
    @if (canAdd()) {
      <button type="button" class="add" [attr.aria-label]="'SHARED.add' | translate" (click)="added.emit()">
        <ion-icon name="add" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-m);
    }
    span {
      position: relative;
    }
    button:not(.remove) {
      display: grid;
      place-items: center;
      padding: 0;
      border: 0;
      border-radius: var(--radius-m);
      background: var(--color-background);
      overflow: hidden;
    }
    img {
      display: block;
      object-fit: cover;
    }
    .remove {
      position: absolute;
      inset-block-start: -14px;
      inset-inline-end: -14px;
      font-size: 14px;
    }
    .remove ion-icon {
      padding: 4px;
      border-radius: var(--radius-full);
      background: var(--color-text);
      color: var(--color-surface);
    }
    button.add:not(.remove) {
      inline-size: 64px;
      block-size: 64px;
      border: 1.5px dashed var(--color-outline);
      color: var(--brand-strong);
      font-size: 24px;
    }
  `,
})
export class ImageAttachmentsComponent {
  readonly images = input.required<readonly string[]>();
  /** Shows a button to add another image. */
  readonly canAdd = input(false, { transform: booleanAttribute });
  readonly added = output();
  /** Emits the index of the image to remove. */
  readonly removed = output<number>();

  private readonly modalPages = inject(ModalPages);

  protected imgZoom(index: number): void {
    const images = this.images().map(url => ({ url }));
    void this.modalPages.showImages(images, index);
  }
}
