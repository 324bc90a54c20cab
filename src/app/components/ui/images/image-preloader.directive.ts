import {
  DestroyRef,
  Directive,
  ElementRef,
  afterNextRender,
  effect,
  inject,
  input,
  signal,
} from '@angular/core';
import { onNearViewport } from './on-near-viewport.ts';

const placeholder = 'assets/img/img-preloader.png';

/**
 * Lazy-loads an image and shows a placeholder meanwhile: `<img [targetSource]="product.coverPic.url">`.
 * Loading starts when the element nears the viewport. If it fails, the placeholder stays.
 * Set the element's size in CSS to avoid a layout shift.
 */
@Directive({
  selector: 'img[targetSource]',
  host: {
    '[src]': 'finalImage() ?? previewSource()',
    '(error)': 'finalImage.set(placeholder)',
    decoding: 'async',
  },
})
export class ImagePreloaderDirective {
  readonly targetSource = input.required<string>();
  /** URL of an already cached thumbnail to show instead of the placeholder. */
  readonly previewSource = input(placeholder, { transform: (url?: string) => url || placeholder });
  protected readonly placeholder = placeholder;
  protected readonly finalImage = signal<string | undefined>(undefined);
  private readonly isNearViewport = signal(false);

  constructor() {
    const element = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    effect(onCleanup => {
      if (!this.isNearViewport()) return;
      const image = new Image();
      image.onload = () => this.finalImage.set(image.src);
      image.src = this.targetSource();
      onCleanup(() => (image.onload = null));
    });
    afterNextRender(() => destroyRef.onDestroy(onNearViewport(element, () => this.isNearViewport.set(true))));
  }
}
