import { DestroyRef, inject, Service, signal, type Signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import type { ShopNow } from '#domain/order/order-obstacles';
import type { Vendor } from '#domain/vendor/vendor';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { RefreshTimer } from '#app/platform/signals/refresh-timer';

/** Reads a collection once for all orders on screen. */
abstract class SharedList<Row> {
  protected readonly documents = inject(Documents);
  private subscription: LiveSubscription | undefined;
  private followers = 0;
  /** Undefined while loading. */
  readonly rows = signal<readonly WithId<Row>[] | undefined>(undefined);

  protected abstract watch(): LiveSubscription;

  /** Call it in a constructor. */
  follow(): void {
    if (!this.followers++) this.subscription = this.watch();
    inject(DestroyRef).onDestroy(() => {
      if (--this.followers) return;
      this.subscription?.stop();
      this.rows.set(undefined);
    });
  }
}

/** The days with changed delivery times. */
@Service()
class ManagedDays extends SharedList<DayOfSlots> {
  protected watch(): LiveSubscription {
    return this.documents.watch('features/delivery/manageSlots', {}, days => this.rows.set(days));
  }
}

@Service()
class Vendors extends SharedList<Vendor> {
  protected watch(): LiveSubscription {
    return this.documents.watch('features/multiVendor/vendors', {}, vendors => this.rows.set(vendors));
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
    managedDays: managed.rows,
    nowFor({ scheduledDate }) {
      timer.tick();
      const id = scheduledDate && slotsDocumentId(new Date(scheduledDate), timeZone);
      return { now: clock.now(), timeZone, daySlots: managed.rows()?.find(day => day.id === id) };
    },
  };
}

/** Adds what only staff have to know: whether the vendors still serve the shop. Call it in a constructor. */
export function followShopAsStaff(): Pick<FollowedShop, 'nowFor'> {
  const shop = followShop();
  const vendors = inject(Vendors);
  vendors.follow();
  return {
    nowFor(order) {
      const rows = vendors.rows();
      const isVendorActive = (vendorId: string) =>
        !!rows?.some(({ id, active }) => id === vendorId && active !== false);
      return { ...shop.nowFor(order), ...(rows && { isVendorActive }) };
    },
  };
}
