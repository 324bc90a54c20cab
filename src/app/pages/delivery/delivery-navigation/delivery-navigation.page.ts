import { Component, inject, signal } from '@angular/core';
import type { Order } from '#domain/order/order';
import { orderBalance } from '#domain/order/order-balance';
import { isOpenOrder } from '#domain/order/order-status';
import type { LatLng } from '#domain/places/geocoding';
import { Bus } from '#app/bus/bus';
import { NavigationMapComponent } from '#app/components/delivery/navigation-map/navigation-map.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { whenKnown } from '#app/platform/signals/server-value';
import type { DialogTone } from '#app/services/dialogs/dialog-options';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { followOrder } from '#app/services/order/follow-order';
import { DeliveryActions, isOrderConflict } from '../delivery-actions.ts';

/** Guides the agent to an order's address, reports the agent's position on the way, and finishes the delivery. */
@Component({
  selector: 'app-delivery-navigation',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    NavigationMapComponent,
    OfflineNoteComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header
      backBtn
      [backRoute]="ordersRoute"
      [headerTxt]="'DELIVERY_NAVIGATION.header_text' | translate"
    />
    <ion-content [scrollY]="false">
      <app-navigation-map
        labelSection="DELIVERY_NAVIGATION"
        trackInBackground
        [destination]="state.deliveryLatLng"
        [active]="isNavigating()"
        (located)="reportPosition($event)"
      />
    </ion-content>
    @if (state.orderId; as orderId) {
      <ion-footer>
        <app-offline-note />
        @if (unpaid(); as text) {
          <p class="unpaid">{{ text }}</p>
        }
        <ion-toolbar>
          <ion-button expand="block" size="large" (click)="finishNavigation(orderId)">
            <ion-icon slot="start" name="location-outline" aria-hidden="true" />
            {{ 'DELIVERY_NAVIGATION.finish_navigation' | translate }}
          </ion-button>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    .unpaid {
      margin: 0;
      padding: var(--space-s) var(--space-m) 0;
      background: var(--color-surface);
      font-weight: 700;
      text-align: center;
      white-space: pre-line;
    }
  `,
})
export default class DeliveryNavigationPage {
  private readonly actions = inject(DeliveryActions);
  private readonly bus = inject(Bus);
  private readonly money = inject(MoneyFormat);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);

  protected readonly ordersRoute = 'tabs/tabs/delivery-orders';
  protected readonly state = navigationState<'delivery-navigation'>() ?? {};
  protected readonly isNavigating = signal(false);
  private readonly order = signal<Order | undefined>(this.state.order);
  /** Whether the delivery is being finished, or the page is about to close. */
  private isFinishing = false;
  /** Whether a request to finish the delivery has failed. The server may have carried it out, and only its answer was lost. */
  private hasFailedToFinish = false;
  /**
   * Says what is not paid yet, also if it is not due in cash, and what the customer says about it. Empty if nothing is, and undefined
   * if that is not known.
   */
  protected readonly unpaid = whenKnown(this.order, order => {
    const { due, cashToCollect } = orderBalance(order);
    if (!due) return '';
    const { payment_unpaid, payment_unpaid_cash } = this.labels.labels.ADMIN_ORDERS;
    const unpaid = `${cashToCollect ? payment_unpaid_cash : payment_unpaid}: ${this.money.format(due)!}`;
    if (!order.claim) return unpaid;
    const amount = this.money.format(order.claim.amount)!;
    return `${unpaid}\n${this.labels.get('ORDER_DETAILS.payment_claimed', { amount })}`;
  });

  constructor() {
    followOrder(this.state.orderId ?? 0, order => void this.handleChange(order));
  }

  ionViewDidEnter(): void {
    this.isNavigating.set(true);
  }

  ionViewWillLeave(): void {
    this.isNavigating.set(false);
  }

  protected reportPosition({ lat, lng }: LatLng): void {
    this.bus.publish('delivery:updateLatLongOfDeliveryAgent', lat, lng);
  }

  protected async finishNavigation(orderId: number): Promise<void> {
    const { DELIVERY_NAVIGATION: texts, ORDER_DETAILS } = this.labels.labels;
    const payment = this.unpaid() ?? texts.payment_unknown;
    const question = [texts.sure_finish_naviagtion_alert_msg, payment].filter(Boolean).join('\n');
    if (!(await this.dialogs.presentAlertConfirm(question, { confirm: texts.finish }))) return;
    if (this.isFinishing) return;
    this.isFinishing = true;
    await this.dialogs.presentLoading();
    const { succeeded, error } = await this.bus.request(
      'delivery:updateDeliveryStatus',
      orderId,
      'delivered',
    );
    if (succeeded) await this.endWith(texts.order_updated_as_delivered, 'success');
    else if (isOrderConflict(error.code)) await this.endWith(ORDER_DETAILS.status_conflict_msg, 'warning');
    else {
      this.hasFailedToFinish = true;
      this.isFinishing = false;
      await this.dialogs.presentFailure(error);
    }
  }

  /** Stops the agent if the order is closed or given to another agent on the way. */
  private async handleChange(order: Order): Promise<void> {
    this.order.set(order);
    if (this.isFinishing || (isOpenOrder(order) && this.actions.isOwn(order))) return;
    this.isFinishing = true;
    const { CHAT_BOT, DELIVERY_NAVIGATION, ORDER_DETAILS } = this.labels.labels;
    if (this.hasFailedToFinish && order.status === 'Delivered')
      await this.endWith(DELIVERY_NAVIGATION.order_updated_as_delivered, 'success');
    else if (order.status === 'Cancelled') await this.endWith(CHAT_BOT.order_is_cancelled, 'warning');
    else await this.endWith(ORDER_DETAILS.status_conflict_msg, 'warning');
  }

  private async endWith(message: string, tone: DialogTone): Promise<void> {
    this.isNavigating.set(false);
    await this.dialogs.presentFinalResult(message, tone);
    await this.navigation.navigateRoot(this.ordersRoute);
  }
}
