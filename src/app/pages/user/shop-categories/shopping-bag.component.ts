import { Component } from '@angular/core';

/** A picture that is there with the first screen, without a request of its own. */
@Component({
  selector: 'app-shopping-bag',
  templateUrl: './shopping-bag.svg',
  styles: `
    :host {
      display: grid;
      aspect-ratio: 216 / 226;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class ShoppingBagComponent {}
