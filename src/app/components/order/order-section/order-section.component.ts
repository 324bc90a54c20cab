import { Component, input } from '@angular/core';

/** A card of an order page. An element with `slot="end"` goes next to the heading. */
@Component({
  selector: 'app-order-section',
  template: `
    <header>
      <h2 class="sentence-case">{{ heading() }}</h2>
      <ng-content select="[slot=end]" />
    </header>
    <ng-content />
  `,
  host: { class: 'card' },
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-s);
      margin-block-end: var(--space-m);
      padding: 14px;
      font-size: var(--text-m);
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-s);
    }
    h2 {
      margin: 0;
      font-size: var(--text-m);
      font-weight: 700;
    }
  `,
})
export class OrderSectionComponent {
  /** Translated text. */
  readonly heading = input.required<string>();
}
