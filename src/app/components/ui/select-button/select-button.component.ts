import { Component, input, output } from '@angular/core';
import { IonIcon } from '#app/platform/ionic';

/** A form field whose value is chosen in a modal. Looks like an outlined `ion-input` with a stacked label. */
@Component({
  selector: 'app-select-button',
  imports: [IonIcon],
  template: `
    <button type="button" (click)="opened.emit()">
      <span class="label">{{ label() }}</span>
      @if (value()) {
        <bdi>{{ value() }}</bdi>
      } @else {
        <span class="placeholder">{{ placeholder() }}</span>
      }
      <ion-icon name="chevron-down" aria-hidden="true" />
    </button>
  `,
  styleUrl: './select-button.component.css',
})
export class SelectButtonComponent {
  readonly label = input.required<string>();
  readonly value = input<string>();
  readonly placeholder = input('');
  readonly opened = output();
}
