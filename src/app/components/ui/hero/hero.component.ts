import { Component, input } from '@angular/core';
import { IonIcon } from '#app/platform/ionic';

/** A card that opens a page: an icon, a heading and projected text. */
@Component({
  selector: 'app-hero',
  imports: [IonIcon],
  template: `
    <ion-icon [name]="icon()" aria-hidden="true" />
    <h2>
      <bdi>{{ heading() }}</bdi>
    </h2>
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      gap: var(--space-s);
      padding: 24px var(--space-l);
      border-radius: var(--radius-l);
      background: linear-gradient(var(--brand-soft), var(--color-surface));
      box-shadow: var(--shadow);
      line-height: 1.45;
      text-align: center;
    }
    ion-icon {
      padding: 14px;
      border-radius: var(--radius-full);
      background: var(--brand);
      color: var(--on-brand);
      font-size: 36px;
    }
    h2 {
      margin: 0;
      font-size: var(--text-xl);
      font-weight: 700;
      overflow-wrap: anywhere;
    }
  `,
})
export class HeroComponent {
  readonly icon = input.required<string>();
  readonly heading = input.required<string>();
}
