import { inject, type WritableSignal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { screenBus } from '#app/bus/screen-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

type Row = WithId<ProductSubscription>;

/** The label section of the page that lists the subscriptions. */
export type SubscriptionLabels = 'USER_SUBSCRIPTIONS' | 'PRODUCT_SUBSCRIPTIONS';

const LOADING_TIMEOUT_MS = 10_000;

/** Pauses, resumes and removes the subscriptions of a list, and updates the list. Create it in a field initializer. */
export class SubscriptionActions {
  private readonly bus = screenBus('subscription-actions');
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly section: SubscriptionLabels;
  /** The subscription of each open request, by the position that was sent. The list can change before the response. */
  private readonly requested = new Map<number, Row>();

  /** `reload` refreshes the list after a failure: someone else may have removed the subscription. */
  constructor(
    rows: WritableSignal<readonly Row[] | undefined>,
    section: SubscriptionLabels,
    reload: () => void,
  ) {
    this.section = section;
    this.bus.on('product-subscriptions:toggleActiveSuccess', index =>
      this.finish(index, 'status_changed_msg', ({ id, active }) =>
        rows.update(all => all?.map(row => (row.id === id ? { ...row, active: !active } : row))),
      ),
    );
    this.bus.on('product-subscriptions:removeSubSuccess', index =>
      this.finish(index, 'sub_removed_success', ({ id }) =>
        rows.update(all => all?.filter(row => row.id !== id)),
      ),
    );
    for (const topic of ['product-subscriptions:toggleActive', 'product-subscriptions:removeSub'] as const)
      this.bus.onFailure(topic, () => {
        this.requested.clear();
        reload();
        return this.dialogs.presentFailure();
      });
  }

  async toggleActive(row: Row, index: number): Promise<void> {
    if (await this.begin(row, index))
      this.bus.publish('product-subscriptions:toggleActive', row.id, !row.active, index);
  }

  async removeSubConfirm(row: Row, index: number): Promise<void> {
    const question = this.labels.get(`${this.section}.remove_sub_alert_msg`);
    const isPaidPerDelivery = row.payment?.mode === 'cash';
    const warning = isPaidPerDelivery ? undefined : this.labels.get('USER_SUBSCRIPTIONS.no_automatic_refund');
    const isConfirmed = await this.dialogs.presentAlertConfirm(warning ?? question, {
      header: warning && question,
      confirm: this.labels.get(`${this.section}.remove`),
      isDestructive: true,
    });
    if (isConfirmed && (await this.begin(row, index)))
      this.bus.publish('product-subscriptions:removeSub', row.id, index);
  }

  /** Returns false for a second tap. */
  private async begin(row: Row, index: number): Promise<boolean> {
    if (this.requested.has(index)) return false;
    this.requested.set(index, row);
    await this.dialogs.presentLoading(LOADING_TIMEOUT_MS);
    return true;
  }

  private async finish(
    index: number,
    label: 'status_changed_msg' | 'sub_removed_success',
    apply: (row: Row) => void,
  ): Promise<void> {
    const row = this.requested.get(index);
    if (!row) return;
    this.requested.delete(index);
    apply(row);
    await this.dialogs.presentSuccess(this.labels.get(`${this.section}.${label}`));
  }
}
