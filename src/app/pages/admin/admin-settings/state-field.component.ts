/*
 * Shows a button with the current state that opens a dialog, and reports the choice to its parent.
 * It keeps no value of its own: the parent stores the choice and passes the new name back in. It
 * hands itself to the field component as the control, so label and button share one id.
 */
import { Component, inject, input, output } from '@angular/core';
import type { StateCode } from '#domain/region/state-code';
import { FieldComponent, FieldControl } from '#app/components/admin/form/field.component';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';

/** Shows the name of a state, and opens the list of states to change it. */
@Component({
  selector: 'app-state-field',
  imports: [FieldComponent, IonIcon, TranslatePipe],
  template: `
    <app-field [control]="this">
      <button
        type="button"
        class="bare-button box"
        aria-haspopup="dialog"
        [id]="id"
        [attr.aria-labelledby]="id + '-label ' + id + '-value'"
        (click)="openStateModal()"
      >
        <bdi [id]="id + '-value'">{{ state() || ('ADMIN_SETTINGS.select_state' | translate) }}</bdi>
        <ion-icon name="chevron-down" aria-hidden="true" />
      </button>
    </app-field>
  `,
  styleUrl: '../../../components/admin/form/field.css',
  styles: `
    .box {
      justify-content: space-between;
      inline-size: 100%;
      padding-inline: var(--space-m);
      text-align: start;
    }
  `,
})
export class StateFieldComponent extends FieldControl {
  /**
   * Only the name, for display. An empty name shows the prompt to select a state instead.
   */
  readonly state = input.required<string>();
  readonly chosen = output<StateCode>();

  private readonly modals = inject(ModalPages);

  protected async openStateModal(): Promise<void> {
    const state: StateCode | undefined = await this.modals.open('states-modal');
    // Closing the dialog without a choice gives no state, and the present one then stays.
    if (state) this.chosen.emit(state);
  }
}
