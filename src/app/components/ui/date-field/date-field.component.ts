import { formatDate } from '@angular/common';
import { Component, inject, input, model, signal } from '@angular/core';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { IonDatetime, IonModal } from '#app/platform/ionic-lazy';
import { DateLocale } from '#app/platform/labels/date-locale';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalDatePipe } from '../pipes/local-date.pipe.ts';

/**
 * A date or time field. Adds a display format and a placeholder, which Ionic's picker lacks.
 * The value is the picker's ISO string in local time: "2026-12-26T09:05:00".
 */
@Component({
  selector: 'app-date-field',
  imports: [IonButton, IonDatetime, IonIcon, IonModal, LocalDatePipe, TranslatePipe],
  template: `
    <button type="button" class="bare-button" (click)="open()">
      <span class="label">{{ label() }}</span>
      @if (value()) {
        <span>
          <bdi>{{ value() | localDate: pattern() }}</bdi>
        </span>
      } @else {
        <span class="placeholder">{{ placeholder() }}</span>
      }
      <ion-icon [name]="kind() === 'time' ? 'time-outline' : 'calendar-outline'" aria-hidden="true" />
    </button>
    <ion-modal [isOpen]="isOpen()" (ionModalDidDismiss)="isOpen.set(false)">
      <ng-template>
        @if (!locale.known()) {
          <!-- The picker has the device's words only, which are English here. -->
          <p class="picked" aria-live="polite">
            <bdi>{{ picked() | localDate: (kind() === 'time' ? 'hh:mm a' : 'EEEE, d MMMM yyyy') }}</bdi>
          </p>
        }
        <ion-datetime
          [locale]="locale.current()"
          [hourCycle]="locale.known() ? undefined : 'h23'"
          [presentation]="kind()"
          [value]="picked()"
          [min]="min()"
          [max]="max()"
          (ionChange)="pick($event.detail.value)"
        />
        <!-- The picker's built-in buttons emit no value when the user accepts the initial one unchanged. -->
        <div class="buttons">
          <ion-button fill="clear" color="medium" (click)="isOpen.set(false)">
            {{ 'SHARED.cancel' | translate }}
          </ion-button>
          <ion-button fill="clear" (click)="choose()">{{ 'SHARED.done' | translate }}</ion-button>
        </div>
      </ng-template>
    </ion-modal>
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      display: grid;
      grid-template-columns: 1fr auto;
      align-items: center;
      inline-size: 100%;
      padding: var(--space-s) 14px;
      border: 1px solid var(--color-outline);
      border-radius: var(--radius-m);
    }
    .label,
    .placeholder {
      color: var(--color-text-muted);
    }
    .label {
      font-size: var(--text-xs);
    }
    ion-icon {
      grid-area: 1 / 2 / 3;
      color: var(--brand);
      font-size: 22px;
    }
    ion-modal {
      --border-radius: var(--radius-l);
      --height: auto;
      --width: 328px;
    }
    .picked {
      margin: 0;
      padding: var(--space-l) var(--space-l) 0;
      font-weight: 600;
    }
    .buttons {
      display: flex;
      justify-content: flex-end;
      padding: 0 var(--space-s) var(--space-s);
    }
  `,
})
export class DateFieldComponent {
  readonly value = model('');
  readonly kind = input<'date' | 'time'>('date');
  readonly label = input('');
  readonly placeholder = input('');
  readonly pattern = input('dd-MM-yyyy');
  readonly min = input<string>();
  readonly max = input<string>();
  /** Where the picker starts while the field is empty. By default, at the current time. */
  readonly start = input<string>();

  protected readonly isOpen = signal(false);
  protected readonly locale = inject(DateLocale);
  /** The value in the open picker. */
  protected readonly picked = signal('');

  protected open(): void {
    this.picked.set(this.value() || this.initialValue());
    this.isOpen.set(true);
  }

  protected pick(value: string | string[] | null | undefined): void {
    if (typeof value === 'string') this.picked.set(value);
  }

  /** The start, or `min` if that is later. ISO strings compare chronologically. */
  protected initialValue(): string {
    const start = this.start() ?? formatDate(Date.now(), 'yyyy-MM-ddTHH:mm:ss', 'en');
    const min = this.min() ?? '';
    return min > start ? min : start;
  }

  protected choose(): void {
    this.value.set(this.picked());
    this.isOpen.set(false);
  }
}
