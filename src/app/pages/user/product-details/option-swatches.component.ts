import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Product } from '#domain/product/product';
import type { ColorSwatch } from '#domain/variants/color-swatch';

/** The colours in which a product can be had; the first stands for the product itself. */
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
          @if (swatch.picture; as picture) {
            <img [src]="picture" alt="" />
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
      margin-inline: calc(-1 * var(--edge));
      padding-inline: var(--edge);
      overflow-x: auto;
      scrollbar-width: none;
    }
    button {
      flex: none;
      inline-size: 45px;
      block-size: 45px;
      padding: 3px;
      border: 2px solid var(--idle);
      border-radius: var(--radius-full);
      background: var(--sheet);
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
  /** The option that is shown; empty: the product itself. */
  readonly oid = input.required<string>();
  readonly defaultColor = input<Partial<ColorSwatch>>();
  readonly chosen = output<string>();

  protected readonly swatches = computed(() => {
    const { color, coverPic, options = [] } = this.product();
    const own = {
      optionId: '',
      color: color?.name ? color : this.defaultColor(),
      coverPic: coverPic?.thumb || coverPic?.url,
    };
    return [own, ...options].map(({ optionId, color, coverPic }) => ({
      optionId,
      color,
      picture: color?.name ? !color.code && color.image : coverPic || 'assets/img/img-preloader.png',
    }));
  });
}
