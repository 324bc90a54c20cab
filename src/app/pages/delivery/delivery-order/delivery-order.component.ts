import { Component, computed, ElementRef, inject, input, linkedSignal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { canRejectDelivery, canStartDelivery, isDeliveryInProgress } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import { OrderCardComponent } from '#app/components/order/order-card/order-card.component';
import { IonButton } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { DeliveryActions } from '../delivery-actions.ts';
import { DeliveryStatusComponent } from '../delivery-status.component.ts';

/** An order in an agent's list, with the actions that its state allows. */
@Component({
  selector: 'app-delivery-order',
  imports: [DeliveryStatusComponent, IonButton, OrderCardComponent, TranslatePipe],
  template: `
    <app-order-card audience="staff" customActions [order]="current()">
      <ng-container ngProjectAs="[slot=actions]">
        <app-delivery-status prefixed [order]="current()" />
        <div class="buttons">
          @if (canReject()) {
            <ion-button class="reject" size="small" fill="clear" color="danger" (click)="rejectOrder()">
              {{ 'DELIVERY_ORDERS.reject' | translate }}
            </ion-button>
          }
          <ion-button class="view" size="small" fill="outline" (click)="onClickViewDetails()">
            {{ 'DELIVERY_ORDERS.view_order' | translate }}
          </ion-button>
          @if (hasNavigation() && canStart()) {
            <ion-button class="start" size="small" (click)="onClickStartNavigation()">
              {{ 'DELIVERY_ORDERS.start_delivery' | translate }}
            </ion-button>
          } @else if (hasNavigation() && isInProgress()) {
            <ion-button class="continue" size="small" (click)="openNavigation()">
              {{ 'DELIVERY_ORDERS.continue_delivery' | translate }}
            </ion-button>
          }
        </div>
      </ng-container>
    </app-order-card>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
    }
    /* A row of its own, because the chip does not always fit beside the payment. */
    app-delivery-status:not(:empty) {
      flex-basis: 100%;
      order: -1;
    }
    .buttons {
      display: flex;
      flex-wrap: wrap;
      justify-content: end;
      gap: var(--space-s);
    }
    .buttons:has(> :nth-child(2)) {
      flex-basis: 100%;
    }
    ion-button {
      margin: 0;
    }
    .reject {
      --padding-start: var(--space-xs);
      --padding-end: var(--space-xs);
      margin-inline-end: auto;
    }
  `,
})
export class DeliveryOrderComponent {
  readonly order = input.required<WithId<Order>>();

  private readonly actions = inject(DeliveryActions);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);

  protected readonly hasNavigation = this.actions.hasNavigation;
  /** Also reflects a rejection in the lists that are not live. */
  protected readonly current = linkedSignal(() => this.order());
  private readonly isOwn = computed(() => this.actions.isOwn(this.current()));
  protected readonly canStart = computed(() => this.isOwn() && canStartDelivery(this.current()));
  protected readonly canReject = computed(() => this.isOwn() && canRejectDelivery(this.current()));
  protected readonly isInProgress = computed(() => this.isOwn() && isDeliveryInProgress(this.current()));

  protected onClickViewDetails(): void {
    this.actions.viewOrder(this.order().orderId);
    this.closeModal();
  }

  protected async onClickStartNavigation(): Promise<void> {
    if (await this.dialogs.presentAlertConfirm(this.labels.labels.DELIVERY_ORDERS.start_delivery_confirm_msg))
      await this.openNavigation();
  }

  protected async openNavigation(): Promise<void> {
    await this.actions.navigate(this.current());
    this.closeModal();
  }

  protected async rejectOrder(): Promise<void> {
    if (!(await this.dialogs.presentAlertConfirm(this.labels.labels.DELIVERY_ORDERS.reject_confirm_msg)))
      return;
    if (await this.actions.reject(this.order()))
      this.current.update(order => ({ ...order, deliveryStatus: 'rejected' }));
  }

  private closeModal(): void {
    void this.host.closest('ion-modal')?.dismiss();
  }
}
