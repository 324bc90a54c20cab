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
 * Shows a placeholder until the real picture has come: `<img [targetSource]="product.coverPic.url">`.
 * A picture is asked for when it comes near the screen, and a missing one leaves the placeholder.
 * Give the element its size in the style sheet, and nothing moves when the picture arrives.
 */
@Directive({
  selector: 'img[targetSource]',
  host: {
    '[src]': 'finalImage() ?? meanwhile()',
    '(error)': 'finalImage.set(placeholder)',
    decoding: 'async',
  },
})
export class ImagePreloaderDirective {
  readonly targetSource = input.required<string>();
  /** A smaller copy that the phone has already, in place of the placeholder. */
  readonly meanwhile = input(placeholder, { transform: (address?: string) => address || placeholder });
  protected readonly placeholder = placeholder;
  protected readonly finalImage = signal<string | undefined>(undefined);
  private readonly isNear = signal(false);

  constructor() {
    const element = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
    const destroyRef = inject(DestroyRef);
    effect(onCleanup => {
      if (!this.isNear()) return;
      const picture = new Image();
      picture.onload = () => this.finalImage.set(picture.src);
      picture.src = this.targetSource();
      onCleanup(() => (picture.onload = null));
    });
    afterNextRender(() => destroyRef.onDestroy(onNearViewport(element, () => this.isNear.set(true))));
  }
}
