/*
 * Shows a list of images as slides that each can be zoomed, with the position among them in the
 * header. The index is bound both ways to the slides, so swiping updates the header, and setting
 * the index from outside moves the slides. Position and pagination dots appear only from two
 * images on. The index counts from zero: at index 0 of three images, the number is raised by one
 * before the text is joined, which gives "1 / 3".
 */
import { Component, input, model } from '@angular/core';
import type { StoredImage } from '#domain/product/image';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { ZoomDirective } from '#app/components/ui/images/zoom.directive';
import { IsolatePipe } from '#app/components/ui/pipes/isolate.pipe';
import { SlideComponent, SlidesComponent } from '#app/components/ui/slides/slides.component';
import { IonContent } from '#app/platform/ionic';

/** Full-screen image viewer with pinch-to-zoom. */
@Component({
  selector: 'app-image-modal',
  imports: [
    IonContent,
    ImagePreloaderDirective,
    IsolatePipe,
    ModalHeaderComponent,
    SlideComponent,
    SlidesComponent,
    ZoomDirective,
  ],
  template: `
    @let position = index() + 1 + ' / ' + imgs().length | isolate;
    <app-modal-header [headerTxt]="imgs().length > 1 ? position : ''" />
    <ion-content [scrollY]="false">
      <app-slides [gap]="10" [dots]="imgs().length > 1" [(index)]="index">
        @for (img of imgs(); track $index) {
          <app-slide><img appZoom [targetSource]="img.url" alt="" /></app-slide>
        }
      </app-slides>
    </ion-content>
  `,
  styles: `
    ion-content {
      --background: var(--color-surface);
      container-type: size;
    }
    app-slide {
      overflow: hidden;
    }
    img {
      display: block;
      inline-size: 100%;
      block-size: calc(100cqb - 2 * var(--space-l)); /* leaves room for the pagination dots */
      object-fit: contain;
    }
  `,
})
export default class ImageModalPage {
  /**
   * An empty list leaves the page without slides, dots or header text.
   */
  readonly imgs = input<readonly Pick<StoredImage, 'url'>[]>([]);
  /** Index of the image that is shown. */
  readonly index = model(0);
}
