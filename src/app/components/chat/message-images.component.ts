/*
 * Draws the first images of a message in a grid of two columns and reports presses to the parent,
 * which opens the viewer. The tiles and the number of hidden images both derive from the one input
 * list, so they always add up to its length. A press on an ordinary tile emits that image, while
 * the overflow tile emits the whole list, including the images already drawn.
 */
import { Component, computed, input, output } from '@angular/core';
import { imageUrl, type StoredImage } from '#domain/product/image';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { screenWidth } from '../ui/images/screen-width.ts';

/**
 * An even number fills both columns, so a full grid has no wide last tile. With three images, the
 * third spans the row at twice the width and the height of a normal tile.
 */
const MAX_TILES = 4;

/** The images of a message as square tiles. With more than four, the last tile shows how many are not drawn. */
@Component({
  selector: 'app-message-images',
  imports: [TranslatePipe],
  template: `
    @for (image of tiles(); track $index) {
      @let isOverflow = $last && hiddenCount() > 0;
      <button
        type="button"
        class="bare-button"
        [attr.aria-label]="('SHARED.view' | translate) + (isOverflow ? ' + ' + hiddenCount() : '')"
        [disabled]="isUploading()"
        (click)="isOverflow ? openAll.emit(images()) : open.emit(image)"
      >
        <img alt="" loading="lazy" [src]="tileUrl(image)" />
        @if (isOverflow) {
          <span dir="ltr">+ {{ hiddenCount() }}</span>
        }
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 3px;
      overflow: hidden;
      border-radius: calc(var(--radius-m) - 3px);
    }
    button {
      position: relative;
      isolation: isolate;
      aspect-ratio: 1;
      outline-offset: -2px;
      background: var(--color-divider);
    }
    /* An odd image fills its row. */
    button:last-child:nth-child(odd) {
      grid-column: span 2;
      aspect-ratio: 2;
    }
    button:only-child:nth-child(odd) {
      aspect-ratio: 1;
    }
    button:disabled {
      opacity: 0.6;
      cursor: default;
    }
    img,
    span {
      position: absolute;
      z-index: -1; /* behind the button's outline */
      inset: 0;
      inline-size: 100%;
      block-size: 100%;
      object-fit: cover;
    }
    span {
      display: grid;
      place-items: center;
      background: rgb(0 0 0 / 55%);
      color: #fff;
      font-size: var(--text-xxl);
      font-weight: 700;
    }
  `,
})
export class MessageImagesComponent {
  readonly images = input.required<readonly StoredImage[]>();
  /**
   * Disables and dims all tiles, so neither output emits while this is true.
   */
  readonly isUploading = input(false);
  readonly open = output<StoredImage>();
  readonly openAll = output<readonly StoredImage[]>();

  protected readonly tiles = computed(() => this.images().slice(0, MAX_TILES));
  /**
   * Six images give four tiles and a count of 2, so the fourth tile is covered by "+ 2". Four
   * images give 0, and the fourth tile opens its own image.
   */
  protected readonly hiddenCount = computed(() => this.images().length - this.tiles().length);

  /** A single image is twice as wide as a tile, too wide for the smallest copy. */
  protected tileUrl(image: StoredImage): string {
    // The choice depends on the number of images in the message, not on the tile, so all tiles of
    // one message ask for the same width.
    return imageUrl(image, this.images().length === 1 ? Infinity : screenWidth);
  }
}
