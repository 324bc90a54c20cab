import { inject, type WritableSignal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { isChargedInAdvance, type ProductSubscription } from '#domain/subscription/product-subscription';
import { Bus, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

type Row = WithId<ProductSubscription>;

/** The label section of the page that lists the subscriptions. */
export type SubscriptionLabels = 'USER_SUBSCRIPTIONS' | 'PRODUCT_SUBSCRIPTIONS';

/** Pauses, resumes and removes the subscriptions of a list, and updates the list. Create it in a field initializer. */
export class SubscriptionActions {
  private readonly bus = inject(Bus);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly rows: WritableSignal<readonly Row[] | undefined>;
  private readonly section: SubscriptionLabels;
  private readonly reload: () => void;
  private isBusy = false;

  /** `reload` refreshes the list after a failure: someone else may have removed the subscription. */
  constructor(
    rows: WritableSignal<readonly Row[] | undefined>,
    section: SubscriptionLabels,
    reload: () => void,
  ) {
    this.rows = rows;
    this.section = section;
    this.reload = reload;
  }

  async toggleActive({ id, active }: Row, index: number): Promise<void> {
    if (!(await this.request('product-subscriptions:toggleActive', id, !active, index))) return;
    this.rows.update(rows => rows?.map(row => (row.id === id ? { ...row, active: !active } : row)));
    await this.dialogs.presentSuccess(this.labels.get(`${this.section}.status_changed_msg`));
  }

  async removeSubConfirm(row: Row, index: number): Promise<void> {
    const { id } = row;
    const question = this.labels.get(`${this.section}.remove_sub_alert_msg`);
    const warning = isChargedInAdvance(row)
      ? this.labels.get('USER_SUBSCRIPTIONS.no_automatic_refund')
      : undefined;
    const isConfirmed = await this.dialogs.presentAlertConfirm(warning ?? question, {
      header: warning && question,
      confirm: this.labels.get(`${this.section}.remove`),
      isDestructive: true,
    });
    if (!isConfirmed || !(await this.request('product-subscriptions:removeSub', id, index))) return;
    this.rows.update(rows => rows?.filter(row => row.id !== id));
    // Staff still see one that was paid in advance.
    this.reload();
    await this.dialogs.presentSuccess(this.labels.get(`${this.section}.sub_removed_success`));
  }

  /** Returns whether the request succeeded. Reports a failure, and ignores a second tap. */
  private async request<T extends Topic>(topic: T, ...args: Topics[T]): Promise<boolean> {
    if (this.isBusy) return false;
    this.isBusy = true;
    await this.dialogs.presentLoading();
    const { succeeded, error } = await this.bus.request(topic, ...args);
    this.isBusy = false;
    if (succeeded) return true;
    this.reload();
    await this.dialogs.presentFailure(error);
    return false;
  }
}
