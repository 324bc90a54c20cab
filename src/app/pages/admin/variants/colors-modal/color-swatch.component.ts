/*
 * Paints the code as the background of a small bordered box through a host style binding, and
 * renders an image element only when the code is empty or missing. A color that has both therefore
 * shows its code alone.
 */
import { Component, input } from '@angular/core';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';

/** A color's code or, without one, its image. Decorative: show the name next to it. */
@Component({
  selector: 'app-color-swatch',
  imports: [ImagePreloaderDirective],
  template: `
    @if (!color().code && color().image; as image) {
      <img alt="" [targetSource]="image" />
    }
  `,
  styles: `
    :host {
      display: block;
      flex: none;
      inline-size: var(--swatch-size, 28px);
      block-size: var(--swatch-size, 28px);
      overflow: hidden;
      border: 1px solid var(--color-inactive);
      border-radius: var(--radius-s);
    }
    img {
      inline-size: 100%;
      block-size: 100%;
      object-fit: cover;
    }
  `,
  host: { '[style.background-color]': 'color().code' },
})
export class ColorSwatchComponent {
  /**
   * Partial, so a color may lack any field. With neither code nor image, just the empty bordered
   * box remains.
   */
  readonly color = input.required<Partial<ColorSwatch>>();
}
