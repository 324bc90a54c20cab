import { DestroyRef, inject, Service, signal, type Signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import type { ShopNow } from '#domain/order/order-obstacles';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { RefreshTimer } from '#app/platform/signals/refresh-timer';

/** Reads the days with changed delivery times once for all orders on screen. */
@Service()
class ManagedDays {
  private readonly documents = inject(Documents);
  private subscription: LiveSubscription | undefined;
  private followers = 0;
  readonly days = signal<readonly WithId<DayOfSlots>[] | undefined>(undefined);

  /** Call it in a constructor. */
  follow(): void {
    if (!this.followers++)
      this.subscription = this.documents.watch('features/delivery/manageSlots', {}, days =>
        this.days.set(days),
      );
    inject(DestroyRef).onDestroy(() => {
      if (--this.followers) return;
      this.subscription?.stop();
      this.days.set(undefined);
    });
  }
}

/** What orders are compared with to find their obstacles. */
interface FollowedShop {
  /** The days for which staff have changed the delivery times. Undefined while loading. */
  managedDays: Signal<readonly WithId<DayOfSlots>[] | undefined>;
  /** In a computed value, the answer follows the clock and the times that staff close. */
  nowFor(order: Pick<Order, 'scheduledDate'>): ShopNow;
}

/** Call it in a constructor. */
export function followShop(): FollowedShop {
  const clock = inject(ServerClock);
  const timer = inject(RefreshTimer);
  const { timeZone } = inject(ConfigService).environment;
  const managed = inject(ManagedDays);
  managed.follow();
  return {
    managedDays: managed.days,
    nowFor({ scheduledDate }) {
      timer.tick();
      const id = scheduledDate && slotsDocumentId(new Date(scheduledDate), timeZone);
      return { now: clock.now(), timeZone, daySlots: managed.days()?.find(day => day.id === id) };
    },
  };
}
