import { Component, input } from '@angular/core';
import { IonIcon } from '#app/platform/ionic';

/** Placeholder for an empty list: an icon, a title and an optional projected action button. */
@Component({
  selector: 'app-empty-state',
  imports: [IonIcon],
  template: `
    <ion-icon [name]="icon()" aria-hidden="true" />
    <h2>{{ title() }}</h2>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      min-block-size: 60%;
      padding: 32px;
      text-align: center;
    }
    ion-icon {
      padding: 20px;
      border-radius: var(--radius-full);
      background: var(--brand-soft);
      color: var(--brand);
      font-size: 40px;
    }
    h2 {
      margin-block: var(--space-l);
      font-size: var(--text-l);
      font-weight: 700;
    }
  `,
})
export class EmptyStateComponent {
  readonly icon = input.required<string>();
  readonly title = input.required<string>();
}
