import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import type { LineCounts } from '#domain/order/edit-order';
import type { VendorLineStatus } from '#domain/order/order-line';
import { hasPromise } from '#domain/order/order-obstacles';
import {
  isReportedByVendor,
  nextShareStatuses,
  type VendorLine,
  type VendorOrderView,
} from '#domain/vendor/vendor-order';
import { DeliveryPromiseComponent } from '#app/components/order/delivery-promise/delivery-promise.component';
import { OrderAddressComponent } from '#app/components/order/order-address/order-address.component';
import { OrderLineComponent } from '#app/components/order/order-line/order-line.component';
import { OrderSectionComponent } from '#app/components/order/order-section/order-section.component';
import { OrderStatusComponent } from '#app/components/order/order-status/order-status.component';
import { UnavailableCountComponent } from '#app/components/order/unavailable-items/unavailable-count.component';
import { VendorStatusComponent } from '#app/components/order/vendor-status/vendor-status.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, NavController } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { isVendorInactive, VendorOrders } from '#app/services/vendor/vendor-orders';

const ORDER_LIST_ROUTE = 'tabs/tabs/vendor-orders';

/** The labels of the action that sets each status. */
const ACTION_LABELS: Record<VendorLineStatus, { button: LabelKey; question?: LabelKey; result: LabelKey }> = {
  notSet: { button: 'VENDOR_ORDER_DETAILS.save_changes', result: 'VENDOR_ORDER_DETAILS.qty_changed_msg' },
  cancelled: {
    button: 'VENDOR_ORDER_DETAILS.cancel_order',
    question: 'VENDOR_ORDER_DETAILS.cancel_alert_header',
    result: 'VENDOR_ORDER_DETAILS.order_cancelled_msg',
  },
  prepared: {
    button: 'VENDOR_ORDER_DETAILS.dispatch_btn',
    question: 'VENDOR_ORDER_DETAILS.dispatch_alert_header',
    result: 'VENDOR_ORDER_DETAILS.dispacth_ready_msg',
  },
  dispatched: {
    button: 'VENDOR_ORDER_DETAILS.dispatched',
    question: 'VENDOR_ORDER_DETAILS.dispatch_alert_header',
    result: 'VENDOR_ORDER_DETAILS.dispatched_msg',
  },
};

/** A vendor's share of one order, with the actions that its status allows. */
@Component({
  selector: 'app-vendor-order-details',
  imports: [
    CurrencyPipe,
    DeliveryPromiseComponent,
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonFooter,
    LoadingStateComponent,
    LocalDatePipe,
    OrderAddressComponent,
    OrderLineComponent,
    OrderSectionComponent,
    OrderStatusComponent,
    PageHeaderComponent,
    TranslatePipe,
    UnavailableCountComponent,
    VendorStatusComponent,
  ],
  templateUrl: './vendor-order-details.page.html',
  styleUrl: './vendor-order-details.page.css',
})
export default class VendorOrderDetailsPage {
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly labels = inject(LabelService);
  private readonly vendorOrders = inject(VendorOrders);
  private readonly passedOrder = navigationState<'vendor-order-details'>()?.order;
  private readonly orderDocId = this.passedOrder?.id ?? routeRecordId();
  private query: AbortController | undefined;
  private isBusy = false;
  /** The unavailable quantities that the vendor has changed and not saved yet. */
  private readonly editedCounts = signal<LineCounts>({});

  protected readonly orderListRoute = ORDER_LIST_ROUTE;
  protected readonly actionLabels = ACTION_LABELS;
  protected readonly hasPromise = hasPromise;
  protected readonly isReportedByVendor = isReportedByVendor;
  protected readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  /** Undefined while loading, and null if the vendor has no such order. */
  protected readonly order = signal(this.orderDocId ? this.passedOrder : null);
  protected readonly hasFailed = signal(false);
  protected readonly isInactive = signal(false);
  private readonly nextStatuses = computed(() => {
    const order = this.order();
    return order ? nextShareStatuses(order, order.products) : [];
  });
  protected readonly isEditable = computed(() => this.nextStatuses().includes('notSet'));
  protected readonly footerActions = computed(() =>
    this.nextStatuses().filter(status => status !== 'cancelled'),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.query?.abort());
  }

  ionViewWillEnter(): void {
    this.watchOrder();
  }

  ionViewWillLeave(): void {
    this.query?.abort();
  }

  protected watchOrder(): void {
    if (!this.orderDocId) return;
    this.query?.abort();
    this.query = new AbortController();
    this.hasFailed.set(false);
    this.isInactive.set(false);
    void this.vendorOrders.watchOrder(this.orderDocId, {
      abortSignal: this.query.signal,
      onValue: order => this.order.set(order),
      onError: error => {
        this.hasFailed.set(true);
        this.isInactive.set(isVendorInactive(error));
        if (this.isInactive()) this.order.set(null);
      },
    });
  }

  /** What staff have marked unavailable, which the vendor need not supply either. */
  protected markedByStaff({ index }: VendorLine): number {
    return this.order()?.unavailable?.[index] ?? 0;
  }

  protected unavailableQty(line: VendorLine): number {
    return Math.max(this.reportedQty(line), this.markedByStaff(line));
  }

  /** Whether to show how many items are accepted. If there are none, the counter or the status "cancelled" tells so already. */
  protected hasAcceptedQty(line: VendorLine): boolean {
    const unavailable = this.unavailableQty(line);
    if (unavailable < line.quantity) return unavailable > 0;
    return !this.hasCounter(line) && line.vendorStatus.status !== 'cancelled';
  }

  protected hasCounter(line: VendorLine): boolean {
    return this.isEditable() && !isReportedByVendor(line);
  }

  private reportedQty(line: VendorLine): number {
    const edited = this.hasCounter(line) ? this.editedCounts()[line.index] : undefined;
    return edited ?? line.vendorStatus.unavailableQty;
  }

  protected setUnavailableQty({ index }: VendorLine, count: number): void {
    this.editedCounts.update(counts => ({ ...counts, [index]: count }));
  }

  protected async changeStatus(order: VendorOrderView, status: VendorLineStatus): Promise<void> {
    if (this.isBusy) return;
    this.isBusy = true;
    await this.saveData(order, status).finally(() => (this.isBusy = false));
  }

  /** Every action also saves the quantities that the vendor has entered. */
  private async saveData({ id, products }: VendorOrderView, status: VendorLineStatus): Promise<void> {
    const { question, result } = ACTION_LABELS[status];
    const unavailable = Object.fromEntries(products.map(line => [line.index, this.reportedQty(line)]));
    if (question && !(await this.dialogs.presentAlertConfirm(this.labels.get(question)))) return;

    await this.dialogs.presentLoading();
    const outcome = await this.vendorOrders.setVendorStatus(id, { status, unavailable });
    if (outcome === 'failed') return this.dialogs.presentFailure();
    if (outcome === 'conflict')
      return this.dialogs.presentResult(this.labels.get('ORDER_DETAILS.status_conflict_msg'), 'warning');

    await this.dialogs.presentFinalResult(this.labels.get(result), 'success');
    if (!this.query?.signal.aborted) await this.navigation.navigateRoot(ORDER_LIST_ROUTE);
  }
}
