import { booleanAttribute, Component, inject, input, linkedSignal, model, signal } from '@angular/core';
import type { FormCheckboxControl } from '@angular/forms/signals';
import { IonToggle } from '#app/platform/ionic-lazy';
import type { LabelKey, LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { AdminActions } from '../admin-actions.ts';

/** An on/off field of a form. */
@Component({
  selector: 'app-switch-field',
  imports: [IonToggle, TranslatePipe],
  template: `
    <ion-toggle
      justify="space-between"
      [checked]="checked()"
      [disabled]="disabled()"
      (ionChange)="checked.set($event.detail.checked)"
    >
      <span class="label">{{ label() | translate }}</span>
      @if (hint(); as hint) {
        <span class="hint">{{ hint | translate }}</span>
      }
    </ion-toggle>
  `,
  styleUrl: './switch.css',
  host: { class: 'full' },
})
export class SwitchFieldComponent implements FormCheckboxControl {
  readonly checked = model(false);
  readonly label = input.required<LabelOrText>();
  readonly hint = input<LabelKey>();
  readonly disabled = input(false);
}

/** A switch that saves at once and flips back on failure: a feature's on/off header, or a row's active flag. */
@Component({
  selector: 'app-instant-switch',
  imports: [IonToggle, TranslatePipe],
  template: `
    <ion-toggle
      justify="space-between"
      [checked]="!!shown()"
      [disabled]="saving() || shown() === undefined"
      (ionChange)="change($event.detail.checked)"
    >
      <span class="label" [class.unseen]="hideLabel()">{{ label() | translate }}</span>
    </ion-toggle>
  `,
  styleUrl: './switch.css',
  host: { class: 'full' },
})
export class InstantSwitchComponent {
  readonly label = input.required<LabelOrText>();
  /** Keeps the label for screen readers only. */
  readonly hideLabel = input(false, { transform: booleanAttribute });
  /** Undefined until it is known. The switch cannot be changed before. */
  readonly checked = input.required<boolean | undefined>();
  readonly savedText = input<LabelKey | ''>('SHARED.status_changed');
  readonly failedText = input<LabelKey>();
  readonly save = input.required<(checked: boolean) => Promise<boolean>>();

  protected readonly shown = linkedSignal(() => this.checked());
  protected readonly saving = signal(false);
  private readonly actions = inject(AdminActions);

  protected async change(checked: boolean): Promise<void> {
    this.shown.set(checked);
    this.saving.set(true);
    const saved = await this.save()(checked).finally(() => this.saving.set(false));
    if (!this.actions.report(saved, this.savedText(), this.failedText())) this.shown.set(!checked);
  }
}
