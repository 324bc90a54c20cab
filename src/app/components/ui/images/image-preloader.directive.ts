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
/** Needs no request, so it also replaces a placeholder that cannot be loaded while offline. */
const BLANK_IMAGE = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><rect width="1" height="1" rx=".1" fill="%23f7f5f2"/></svg>`;

/**
 * Lazy-loads an image and shows a placeholder meanwhile: `<img [targetSource]="product.coverPic.url">`.
 * Loading starts when the element nears the viewport. If it fails, the placeholder stays.
 * Set the element's size in CSS to avoid a layout shift. `--image-ratio` is set once the image has loaded.
 */
@Directive({
  selector: 'img[targetSource]',
  host: {
    '[src]': 'finalImage() ?? previewSource()',
    '(error)': 'showFallback()',
    '[style.--image-ratio]': 'ratio()',
    decoding: 'async',
  },
})
export class ImagePreloaderDirective {
  readonly targetSource = input.required<string>();
  /** URL of an already cached thumbnail to show instead of the placeholder. */
  readonly previewSource = input(placeholder, { transform: (url?: string) => url || placeholder });
  protected readonly ratio = signal<number | undefined>(undefined);
  protected readonly finalImage = signal<string | undefined>(undefined);
  private readonly isNearViewport = signal(false);

  constructor() {
    const element = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    effect(onCleanup => {
      if (!this.isNearViewport()) return;
      const image = new Image();
      image.onload = () => {
        this.finalImage.set(image.src);
        this.ratio.set(image.naturalWidth / image.naturalHeight || undefined);
      };
      image.onerror = () => this.finalImage.set(undefined); // the previous target's image must not stay
      image.src = this.targetSource();
      onCleanup(() => (image.onload = image.onerror = null));
    });
    afterNextRender(() => destroyRef.onDestroy(onNearViewport(element, () => this.isNearViewport.set(true))));
  }

  protected showFallback(): void {
    const failed = this.finalImage() ?? this.previewSource();
    this.finalImage.set(failed === placeholder ? BLANK_IMAGE : placeholder);
  }
}
