import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { calcUnavailablePrice, isWhollyUnavailable, type LineCounts } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { OrderLineComponent } from '#app/components/order/order-line/order-line.component';
import { UnavailableCountComponent } from '#app/components/order/unavailable-items/unavailable-count.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { OrderAdministration } from '#app/services/user/order-administration';

/**
 * A modal in which staff and delivery agents mark the items that cannot be supplied. Counts that were saved cannot be
 * taken back. Returns the stored `unavailable` and `unavailablePrice`.
 */
@Component({
  selector: 'app-edit-order',
  imports: [ADMIN_KIT, CurrencyPipe, OrderLineComponent, TranslatePipe, UnavailableCountComponent],
  template: `
    <app-admin-page modal heading="SHARED.edit_order" doneLabel="SHARED.save" (done)="saveUnavailable()">
      <app-section>
        <div class="full lines">
          @for (line of order().products; track $index) {
            <app-order-line quantityLabel="EDIT_ORDER.ordered_qty" [line]="line">
              <!-- A subscription is refunded by cancelling its deliveries. -->
              @if (!line.subData) {
                <app-unavailable-count
                  [line]="line"
                  [count]="unavailable()[$index] ?? 0"
                  [min]="order().unavailable?.[$index] ?? 0"
                  (countChange)="setCount($index, $event)"
                />
              }
            </app-order-line>
          }
        </div>
      </app-section>
      @if (unavailablePrice(); as price) {
        <p footer>
          {{ 'USER_ORDER_DETAILS.total_unavailable' | translate }}
          <b class="amount">{{ price | currency }}</b>
        </p>
      }
    </app-admin-page>
  `,
  styleUrl: './edit-order.page.css',
})
export default class EditOrderPage {
  readonly order = input.required<Order>();

  private readonly actions = inject(AdminActions);
  private readonly closeModal = modalCloser();
  private readonly dialogs = inject(Dialogs);
  private readonly orders = inject(OrderAdministration);
  private readonly labels = inject(LabelService);
  private readonly isSaving = signal(false);

  protected readonly unavailable = linkedSignal((): LineCounts => this.order().unavailable ?? {});
  protected readonly unavailablePrice = computed(() =>
    calcUnavailablePrice(this.order(), this.unavailable()),
  );

  protected setCount(index: number, count: number): void {
    this.unavailable.update(counts => ({ ...counts, [index]: count }));
  }

  protected async saveUnavailable(): Promise<void> {
    const order = this.order();
    if (this.isSaving()) return;
    this.isSaving.set(true);
    if (!(await this.confirmCancellation(order))) return this.isSaving.set(false);
    await this.dialogs.presentLoading();
    const saved = await this.orders.saveUnavailableProducts(this.unavailable(), order);
    await this.dialogs.dismissLoading();
    this.isSaving.set(false);
    if (saved === 'conflict') {
      const message = this.labels.get('ORDER_DETAILS.status_conflict_msg');
      await this.dialogs.presentFinalResult(message, 'warning');
      return this.closeModal();
    }
    if (this.actions.report(saved !== undefined, 'SHARED.data_saved')) await this.closeModal(saved);
  }

  /** The server cancels an order of which nothing is left. */
  private async confirmCancellation(order: Order): Promise<boolean> {
    if (!isWhollyUnavailable({ ...order, unavailable: this.unavailable() })) return true;
    const question = this.labels.get('ORDER_DETAILS.order_cancel_sure_alert_msg');
    return this.dialogs.presentAlertConfirm(question, { isDestructive: true });
  }
}
