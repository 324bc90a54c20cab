import { Component, input } from '@angular/core';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** A card of related fields. Short fields pair up on wide screens; add `class="full"` to take the whole row. */
@Component({
  selector: 'app-section',
  imports: [TranslatePipe],
  template: `
    @if (heading(); as heading) {
      <h2 class="sentence-case">{{ heading | translate }}</h2>
    }
    <ng-content />
  `,
  host: { class: 'card' },
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      align-items: start;
      gap: var(--page-margin);
      margin-block-end: var(--page-margin);
      padding: var(--page-margin);
    }
    h2 {
      margin: 0;
      font-size: var(--text-l);
      font-weight: 700;
    }
    h2,
    :host ::ng-deep > .full {
      grid-column: 1 / -1;
    }
    @media (min-width: 600px) {
      :host {
        grid-template-columns: repeat(2, minmax(0, 1fr));
        column-gap: 20px;
        padding: 20px;
      }
    }
  `,
})
export class SectionComponent {
  readonly heading = input<LabelKey>();
}
