import { Component, computed, inject, input, model } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { DeliveryDates } from '#domain/delivery/delivery-dates';
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { isSameSlot, isSlotOpen, withOpenDays } from '#domain/delivery/delivery-slots';
import type { TimeSlot } from '#domain/time/time-slot';
import { ConfigService } from '#app/platform/config/config.service';
import { IonLabel } from '#app/platform/ionic';
import { IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { DayTimePipe } from '../../ui/pipes/day-time.pipe.ts';
import { ShopDatePipe } from '../../ui/pipes/shop-date.pipe.ts';

export interface DeliveryTime {
  day?: Date;
  slot?: TimeSlot;
}

/** Picker for the delivery day and time slot. */
@Component({
  selector: 'app-delivery-slot',
  imports: [DayTimePipe, IonLabel, IonSegment, IonSegmentButton, ShopDatePipe, TranslatePipe],
  template: `
    <h3>{{ dayLabel() | translate }}</h3>
    <ion-segment class="days" scrollable [value]="chosenDay()" (ionChange)="chooseDay($event.detail.value)">
      @for (offered of openDays(); track offered.getTime()) {
        <ion-segment-button [value]="$index">
          <ion-label>
            <small>{{ offered | shopDate: 'EEE' }}</small>
            {{ offered | shopDate: 'd MMM' }}
          </ion-label>
        </ion-segment-button>
      }
    </ion-segment>
    @if (slots().length) {
      <h3>{{ 'ORDER_SUMMARY.time' | translate }}</h3>
      <ion-segment [value]="chosenSlot()" (ionChange)="chooseSlot($event.detail.value)">
        @for (offered of slots(); track $index) {
          <ion-segment-button [value]="$index" [disabled]="!isOpen(offered)">
            <ion-label>
              <span class="time-range" [class.full]="time().day">
                {{ offered.start | dayTime }} - {{ offered.end | dayTime }}
              </span>
            </ion-label>
          </ion-segment-button>
        }
      </ion-segment>
    }
  `,
  styles: `
    h3 {
      margin-block: var(--space-m) 2px;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
      font-weight: 600;
    }
    /* Extends to the card's edges, so that a cut-off button shows that the row scrolls. */
    ion-segment {
      inline-size: auto;
      margin-inline: -14px;
      padding-inline: 14px;
    }
    /* Four and a half days fit on a phone, or fewer with long month names. A mouse gets a scrollbar. */
    .days ion-segment-button {
      --border-radius: var(--radius-m);
      --padding-start: 6px;
      --padding-end: 6px;
      min-inline-size: 4.25rem;
    }
    /* Some languages do not abbreviate months. */
    .days ion-label {
      white-space: normal;
    }
    @media (hover: hover) {
      .days {
        scrollbar-width: thin;
      }
    }
    .segment-button-disabled {
      opacity: 0.5;
    }
    .segment-button-disabled .full {
      text-decoration: line-through;
    }
    small {
      display: block;
      font-size: var(--text-xs);
      font-weight: 500;
    }
  `,
})
export class DeliverySlotComponent {
  readonly dates = input.required<DeliveryDates>();
  readonly slots = input.required<readonly TimeSlot[]>();
  /** Days for which staff have configured the slots individually. */
  readonly managedDays = input<readonly WithId<DayOfSlots>[]>([]);
  readonly dayLabel = input<LabelKey>('ORDER_SUMMARY.delivery_on');
  readonly time = model<DeliveryTime>({});

  private readonly timeZone = inject(ConfigService).environment.timeZone;

  protected readonly openDays = computed(
    () => withOpenDays(this.dates(), this.slots(), this.managedDays(), this.timeZone).days,
  );

  // Both lists can be read again while they are shown, so the same day or slot can be another object.
  protected readonly chosenDay = computed(() =>
    this.openDays().findIndex(day => day.getTime() === this.time().day?.getTime()),
  );
  protected readonly chosenSlot = computed(() =>
    this.slots().findIndex(slot => isSameSlot(slot, this.time().slot ?? {})),
  );

  /** Clears the selected slot, because it may be full on the new day. */
  protected chooseDay(index: string | number | undefined): void {
    this.time.set({ day: this.openDays()[Number(index)] });
  }

  protected chooseSlot(index: string | number | undefined): void {
    this.time.update(({ day }) => ({ day, slot: this.slots()[Number(index)] }));
  }

  protected isOpen(slot: TimeSlot): boolean {
    const { day } = this.time();
    return day !== undefined && isSlotOpen(slot, day, this.dates(), this.managedDays(), this.timeZone);
  }
}
