/*
 * Keeps a list of order numbers on the device and looks up the order for each of them. Loading,
 * adding and clearing all run through one queue of promises, so no two of them change the list at
 * the same time. A lookup has three outcomes: an order is shown, null means that there is no such
 * order, and undefined means that the request failed. Only a failure while loading marks the list
 * as incomplete and offers a retry.
 */
import { Component, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { extractDigits } from '#domain/text/digits';
import { ADMIN_KIT } from '#app/components/admin/index';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonSpinner } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalStore } from '#app/platform/storage/local-store';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { DeliveryOrderComponent } from '../delivery-order/delivery-order.component.ts';

/** The agent's own working list: orders entered by number, the latest on top. The numbers are kept on the device. */
@Component({
  selector: 'app-delivery-arrange-orders',
  imports: [ADMIN_KIT, DeliveryOrderComponent, FieldErrorComponent, IonButton, IonSpinner, TranslatePipe],
  template: `
    @let placeholder = 'DELIVERY_ARRANGE_ORDERS.enter_orderid' | translate;
    <app-admin-page modal heading="DELIVERY_ARRANGE_ORDERS.header_text">
      <form (submit)="$event.preventDefault(); submitOrderId()">
        <div class="entry">
          <input
            #field
            inputmode="numeric"
            autocomplete="off"
            maxlength="30"
            [attr.aria-label]="placeholder"
            [placeholder]="placeholder"
            [value]="enteredText()"
            (input)="enteredText.set(field.value); error.set(undefined)"
          />
          <ion-button type="submit">{{ 'DELIVERY_ARRANGE_ORDERS.submit' | translate }}</ion-button>
        </div>
        <app-field-error field="orderId" [error]="error()" />
        <ion-button class="clear" size="small" fill="clear" (click)="clearAll()">
          {{ 'DELIVERY_ARRANGE_ORDERS.clear_all' | translate }}
        </ion-button>
      </form>
      @if (pendingTaskCount()) {
        <ion-spinner name="dots" color="primary" [attr.aria-label]="'SHARED.please_wait' | translate" />
      }
      @for (order of orders(); track order) {
        <app-delivery-order [order]="order" />
      }
      @if (isIncomplete()) {
        <app-loading-state [failed]="true" (retry)="loadOrders()" />
      }
    </app-admin-page>
  `,
  styles: `
    form {
      display: grid;
    }
    .entry {
      display: flex;
      gap: var(--space-s);
    }
    input {
      flex: 1;
      min-inline-size: 0;
      padding-inline: var(--space-m);
      border: 1px solid var(--color-outline);
      border-radius: var(--radius-s);
      background: var(--color-surface);
      color: inherit;
      font: inherit;
    }
    ion-button {
      margin: 0;
    }
    .clear {
      justify-self: end;
      margin-block: var(--space-xs);
    }
    ion-spinner {
      display: block;
      margin: 0 auto var(--space-m);
    }
  `,
})
export default class DeliveryArrangeOrdersPage {
  private readonly delivery = inject(DeliveryService);
  private readonly isOffline = inject(Connectivity).isOffline;
  private readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  private readonly store = inject(LocalStore);
  private readonly labels = inject(LabelService);
  /** Includes stored numbers whose order could not be read, so that a network failure does not lose them. */
  private orderIdsList: readonly number[] = [];
  /**
   * The end of the queue. It starts resolved, so the first task can run without waiting for
   * another.
   */
  private lastTask = Promise.resolve();

  protected readonly enteredText = signal('');
  protected readonly error = signal<FieldError | undefined>(undefined);
  /**
   * Can be shorter than the list of numbers: if 14 of 9, 14, 12 cannot be read, only the orders 9
   * and 12 are here.
   */
  protected readonly orders = signal<readonly WithId<Order>[]>([]);
  /**
   * Counts waiting tasks as well as the running one. The spinner shows while it is above 0.
   */
  protected readonly pendingTaskCount = signal(0);
  /** Orders are missing because they could not be read. */
  protected readonly isIncomplete = signal(false);

  constructor() {
    this.loadOrders();
  }

  protected loadOrders(): void {
    // Done outside the task, so that the retry disappears at once even if other tasks are still
    // queued.
    this.isIncomplete.set(false);
    this.enqueue(async () => {
      // Read inside the task, so that it sees what earlier tasks have saved. Nothing stored gives
      // an empty list.
      this.orderIdsList = (await this.store.get('deliveryAgentOrdersList')) ?? [];
      // Promise.all keeps the order of the numbers, whichever lookup finishes first.
      const orders = await Promise.all(this.orderIdsList.map(id => this.delivery.getOrderByOrderId(id)));
      this.orders.set(orders.filter(order => !!order));
      // Looks for undefined alone. The answers [order, null, undefined] show one order and set
      // this to true, while [order, null] leaves it false, as a retry would not find an unknown
      // number.
      this.isIncomplete.set(orders.includes(undefined));
    });
  }

  protected submitOrderId(): void {
    const text = this.enteredText().trim();
    if (!text) return;
    // Emptied before the lookup, so that the agent can enter the next number meanwhile.
    this.enteredText.set('');
    // The prefix goes first, since digits within it would otherwise become part of the number.
    // With the prefix ORD, both "ORD9" and "9" give 9.
    const orderId = Number(extractDigits(text.replace(this.orderIdPrefix, '')));
    this.enqueue(async () => {
      const order = await this.delivery.getOrderByOrderId(orderId);
      // Both lists are read after the lookup and get the new entry in front: 9 added to 14, 12
      // gives 9, 14, 12. The queue ensures that no other task has changed them in between.
      if (order) return this.save([orderId, ...this.orderIdsList], [order, ...this.orders()]);
      // Matters only for undefined. An answer of null is reported as an unknown number even if the
      // device has gone offline since.
      const failure = this.isOffline() ? 'SHARED.offline' : 'SHARED.some_issue_msg';
      const label = order === null ? 'DELIVERY_ARRANGE_ORDERS.no_order_with_id' : failure;
      this.error.set({ field: 'orderId', message: this.labels.get(label) });
    });
  }

  /**
   * Queued like the rest, so an order whose lookup is still running is added first and then
   * cleared with the others.
   */
  protected clearAll(): void {
    this.enqueue(() => this.save([], []));
  }

  /**
   * Call it only from a queued task. The numbers, the shown orders and the stored list are
   * replaced together, and the caller must pass numbers and orders in the same sequence.
   */
  private async save(orderIds: readonly number[], orders: readonly WithId<Order>[]): Promise<void> {
    this.orderIdsList = orderIds;
    this.orders.set(orders);
    await this.store.set('deliveryAgentOrdersList', orderIds);
  }

  /** Runs the tasks in order, because the controls stay usable during a lookup. */
  private enqueue(task: () => Promise<void>): void {
    // Raised when the task is queued and not when it starts: two quick entries count 2, then 1,
    // then 0.
    this.pendingTaskCount.update(count => count + 1);
    // The task is passed to then() twice so that it also runs after a failed one; otherwise a
    // single rejection would block every later task. The count drops in finally(), so a failure
    // cannot leave the spinner on.
    this.lastTask = this.lastTask
      .then(task, task)
      .finally(() => this.pendingTaskCount.update(count => count - 1));
  }
}
