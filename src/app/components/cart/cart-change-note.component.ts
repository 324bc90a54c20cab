import { Component, input } from '@angular/core';
import { IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/**
 * Tells the customer what to check in the cart. By default this is a product whose price has changed since they saw it, or that is
 * no longer available.
 */
@Component({
  selector: 'app-cart-change-note',
  imports: [IonIcon, TranslatePipe],
  host: { role: 'status' },
  template: `
    <ion-icon name="information-circle-outline" aria-hidden="true" />
    {{ text() | translate }}
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--space-s);
      margin-block-end: var(--space-m);
      padding: var(--space-m);
      border: 1px solid transparent; /* contrast themes draw it, but no background */
      border-radius: var(--radius-m);
      background: var(--warn-soft);
      color: var(--warn);
      font-size: var(--text-s);
      font-weight: 600;
    }
    ion-icon {
      flex: none;
      font-size: 20px;
    }
  `,
})
export class CartChangeNoteComponent {
  readonly text = input<LabelKey>('SHARED.cart_updated_alert');
}
