import { booleanAttribute, Component, inject, input, linkedSignal, model, signal } from '@angular/core';
import type { FormCheckboxControl } from '@angular/forms/signals';
import type { Topic } from '#app/bus/bus';
import { screenBus } from '#app/bus/screen-bus';
import type { Topics } from '#app/bus/topics';
import { IonSkeletonText } from '#app/platform/ionic';
import { IonToggle } from '#app/platform/ionic-lazy';
import type { LabelKey, LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LoadingStateComponent } from '../../ui/loading-state/loading-state.component.ts';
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

type RequestWithoutArguments = { [T in Topic]: Topics[T] extends [] ? T : never }[Topic];

/** A switch that saves at once and flips back on failure: a feature's on/off header, or a row's active flag. */
@Component({
  selector: 'app-instant-switch',
  imports: [IonSkeletonText, IonToggle, LoadingStateComponent, TranslatePipe],
  template: `
    @if (shown() === undefined) {
      <app-loading-state [for]="request()" (retry)="requestState()">
        <ion-skeleton-text animated />
      </app-loading-state>
    } @else {
      <ion-toggle
        justify="space-between"
        [checked]="shown()"
        [disabled]="saving()"
        (ionChange)="change($event.detail.checked)"
      >
        <span class="label" [class.unseen]="hideLabel()">{{ label() | translate }}</span>
      </ion-toggle>
    }
  `,
  styleUrl: './switch.css',
  host: { class: 'full' },
})
export class InstantSwitchComponent {
  readonly label = input.required<LabelOrText>();
  /** Keeps the label for screen readers only. */
  readonly hideLabel = input(false, { transform: booleanAttribute });
  /** Undefined until it is known. Until then there is no switch, which would look as if it were off. */
  readonly checked = model.required<boolean | undefined>();
  /** Loads the state, if that can fail on its own. */
  readonly request = input<RequestWithoutArguments>();
  readonly savedText = input<LabelKey | ''>('SHARED.status_changed');
  readonly failedText = input<LabelKey>();
  readonly save = input.required<(checked: boolean) => Promise<boolean>>();

  protected readonly shown = linkedSignal(() => this.checked());
  protected readonly saving = signal(false);
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('instant-switch');

  protected requestState(): void {
    const request = this.request();
    if (request) this.bus.publish(request);
  }

  protected async change(checked: boolean): Promise<void> {
    this.shown.set(checked);
    this.saving.set(true);
    const saved = await this.save()(checked).finally(() => this.saving.set(false));
    if (this.actions.report(saved, this.savedText(), this.failedText())) this.checked.set(checked);
    else this.shown.set(!checked);
  }
}
