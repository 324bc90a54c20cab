import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { findParcelHolder, type PickDropOrder, type PickDropStatus } from '#domain/pick-drop/pick-drop-order';
import { isPickupLate } from '#domain/pick-drop/pickup-time';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { IonCard } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { RefreshTimer } from '#app/platform/signals/refresh-timer';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';
import { StatusChipComponent, type Tone } from '../ui/status-chip/status-chip.component.ts';
import { PickupTimePipe } from './pickup-time.pipe.ts';

const STATUS_CHIPS: Partial<Record<PickDropStatus, { label: LabelKey; tone: Tone }>> = {
  pending: { label: 'PICKUP_ORDERS.pending', tone: 'warn' },
  picked: { label: 'PICKUP_ORDERS.picked', tone: 'info' },
  delivered: { label: 'SHARED.delivered', tone: 'good' },
  cancelled: { label: 'SHARED.cancelled', tone: 'bad' },
};

/** One pick-and-drop job, for its customer or its agent. Projected buttons go at the end. */
@Component({
  selector: 'app-pick-drop-card',
  imports: [CurrencyPipe, IonCard, LocalDatePipe, PickupTimePipe, StatusChipComponent, TranslatePipe],
  templateUrl: './pick-drop-card.component.html',
  styleUrl: './pick-drop-card.component.css',
})
export class PickDropCardComponent {
  readonly job = input.required<PickDropOrder>();
  /** Adds the price and the reason of a cancellation. */
  readonly forCustomer = input(false, { transform: booleanAttribute });

  protected readonly parcelHolder = computed(() => findParcelHolder(this.job()));
  protected readonly chip = computed(() => STATUS_CHIPS[this.job().status]);
  protected readonly isLate = computed(() => {
    this.timer.tick();
    return isPickupLate(this.job(), this.clock.now(), this.timeZone);
  });

  private readonly clock = inject(ServerClock);
  private readonly timer = inject(RefreshTimer);
  private readonly timeZone = inject(ConfigService).environment.timeZone;
}
