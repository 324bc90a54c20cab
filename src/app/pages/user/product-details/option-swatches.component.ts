import { Component, computed, input, output } from '@angular/core';
import { activeOptions, type Product } from '#domain/product/product';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Color swatches for a product's options. The first swatch is the base product. */
@Component({
  selector: 'app-option-swatches',
  imports: [TranslatePipe],
  template: `
    <h2>{{ 'PRODUCT_DETAILS.available_options' | translate }}</h2>
    <div role="group">
      @for (swatch of swatches(); track swatch.optionId) {
        <button
          type="button"
          [attr.aria-label]="swatch.color?.name || $index + 1"
          [attr.aria-pressed]="swatch.optionId === oid()"
          (click)="chosen.emit(swatch.optionId)"
        >
          @if (swatch.imageUrl; as imageUrl) {
            <img [src]="imageUrl" alt="" />
          } @else {
            <i [style.background-color]="swatch.color?.code"></i>
          }
        </button>
      }
    </div>
  `,
  styles: `
    h2 {
      margin-block: 0 var(--space-s);
      font-size: var(--text-m);
      font-weight: 700;
    }
    div {
      display: flex;
      gap: var(--space-s);
      margin-inline: calc(-1 * var(--page-margin));
      padding-inline: var(--page-margin);
      overflow-x: auto;
      scrollbar-width: none;
    }
    button {
      flex: none;
      inline-size: 45px;
      block-size: 45px;
      padding: 3px;
      border: 2px solid var(--color-inactive);
      border-radius: var(--radius-full);
      background: var(--color-surface);
    }
    button[aria-pressed='true'] {
      border-color: var(--brand-strong);
    }
    i,
    img {
      display: block;
      inline-size: 100%;
      block-size: 100%;
      border-radius: inherit;
      object-fit: cover;
    }
  `,
})
export class OptionSwatchesComponent {
  readonly product = input.required<Product>();
  /** Id of the selected option; empty for the base product. */
  readonly oid = input.required<string>();
  readonly defaultColor = input<Partial<ColorSwatch>>();
  readonly chosen = output<string>();

  protected readonly swatches = computed(() => {
    const { color, coverPic } = this.product();
    const baseProduct = {
      optionId: '',
      color: color?.name ? color : this.defaultColor(),
      coverPic: coverPic?.thumb || coverPic?.url,
    };
    return [baseProduct, ...activeOptions(this.product())].map(({ optionId, color, coverPic }) => ({
      optionId,
      color,
      imageUrl: color?.name ? !color.code && color.image : coverPic || 'assets/img/img-preloader.png',
    }));
  });
}
