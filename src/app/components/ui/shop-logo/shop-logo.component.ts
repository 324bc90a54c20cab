import { booleanAttribute, Component, inject, input } from '@angular/core';
import { ConfigService } from '#app/platform/config/config.service';

/** The shop's logo, which its owner can replace with an image of any shape. */
@Component({
  selector: 'app-shop-logo',
  template: `
    @if (small()) {
      <img src="assets/img/shop-logo-color.png" [alt]="config.environment.storeName" width="92" height="28" />
    } @else {
      <img
        src="assets/img/shop-logo-center.png"
        [alt]="config.environment.storeName"
        width="168"
        height="44"
      />
    }
  `,
  styles: `
    :host {
      display: block;
      inline-size: fit-content;
    }
    img {
      display: block;
      object-fit: contain; /* also shrinks it next to a long cart label */
    }
  `,
})
export class ShopLogoComponent {
  /** For toolbars. */
  readonly small = input(false, { transform: booleanAttribute });

  protected readonly config = inject(ConfigService);
}
