import { Component, inject, input } from '@angular/core';
import type { StoredImage } from '#domain/product/image';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';

/** A row of stored images. A tap opens them full screen. */
@Component({
  selector: 'app-thumbnails',
  imports: [TranslatePipe],
  template: `
    @for (image of images(); track $index) {
      <button type="button" [attr.aria-label]="'SHARED.view' | translate" (click)="imageZoom($index)">
        <img [src]="image.thumb || image.url" alt="" width="60" height="60" loading="lazy" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-s);
    }
    button {
      overflow: hidden;
      padding: 0;
      border: 1px solid var(--color-divider);
      border-radius: var(--radius-s);
      background: var(--color-background);
    }
    img {
      display: block;
      object-fit: contain;
    }
  `,
})
export class ThumbnailsComponent {
  readonly images = input.required<readonly StoredImage[]>();

  private readonly modalPages = inject(ModalPages);

  protected imageZoom(index: number): void {
    void this.modalPages.showImages(this.images(), index);
  }
}
