import { Component, computed, inject, input, model, signal } from '@angular/core';
import type { FormAnswer } from '#domain/page/form-answer';
import type { FormInput } from '#domain/page/widget';
import { readAsDataUrl } from '#app/platform/device/read-as-data-url';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { IonInput, IonSelect, IonSelectOption, IonTextarea } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { DateFieldComponent } from '../ui/date-field/date-field.component.ts';

/** One field of a form widget: its label and the control for its type. */
@Component({
  selector: 'app-form-input',
  imports: [
    DateFieldComponent,
    IonButton,
    IonIcon,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    TranslatePipe,
  ],
  templateUrl: './form-input.component.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 6px;
      overflow-wrap: anywhere;
    }
    :host(.invalid) {
      --color-outline: var(--bad);
    }
    .label {
      font-size: var(--text-s);
      font-weight: 600;
    }
    ion-select {
      --padding-start: 16px;
    }
    ion-select::part(container) {
      flex: 1;
    }
    app-date-field {
      --touch-target: 56px; /* as tall as the other fields */
    }
    .file {
      display: flex;
      align-items: center;
      gap: var(--space-m);
      padding: 10px;
      border: 1px dashed var(--color-outline);
      border-radius: var(--radius-m);
    }
    ion-button {
      flex: none;
      margin: 0;
    }
  `,
  host: { role: 'group', '[attr.aria-label]': 'field().name', '[class.invalid]': 'invalid()' },
})
export class FormInputComponent {
  readonly field = input.required<FormInput>();
  readonly answer = model.required<FormAnswer>();
  readonly invalid = input(false);

  protected readonly text = computed(() => String(this.answer() ?? ''));
  protected readonly fileName = signal('');
  /** The picker's own list of years ends with the current one. */
  protected readonly latestDate = `${new Date().getFullYear() + 30}-12-31`;

  private readonly errors = inject(ErrorLog);

  protected async chooseFile(chooser: HTMLInputElement): Promise<void> {
    const file = chooser.files?.[0];
    chooser.value = ''; // or choosing the same file after a reset would fire no event
    const dataUrl = file && (await this.errors.guard('widget-form:chooseFile', () => readAsDataUrl(file)));
    if (!file || !dataUrl) return;
    this.fileName.set(file.name);
    this.answer.set(dataUrl);
  }
}
