import { Component, computed, inject, input, resource } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { hasActiveAgent, isDeliveryInProgress } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import { OrderSectionComponent } from '#app/components/order/order-section/order-section.component';
import { IonButton, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { OrderExtras } from '#app/services/order/order-extras';

/** Who delivers an order, and where they are. Shows nothing while no agent has the order. */
@Component({
  selector: 'app-delivery-progress',
  imports: [IonButton, OrderSectionComponent, TranslatePipe],
  template: `
    @let contact = agent.hasValue() ? agent.value() : undefined;
    <!-- Keeps the place of a name that is still loading, so that the products below do not move under the finger. -->
    @if (contact || agent.isLoading() || agent.error()) {
      <app-order-section [heading]="'USER_ORDER_DETAILS.delivery_agent' | translate">
        @if (canTrack()) {
          <ion-button slot="end" size="small" fill="outline" (click)="onClickTrackOrder()">
            {{ 'USER_ORDER_DETAILS.track_order' | translate }}
          </ion-button>
        }
        <p class="split">
          @if (contact) {
            <bdi>{{ contact.name }}</bdi>
            <a dir="ltr" [href]="'tel:' + contact.phoneNo">{{ contact.phoneNo }}</a>
          } @else if (agent.status() === 'error') {
            {{ 'SHARED.some_issue_msg' | translate }}
            <ion-button class="retry" size="small" fill="outline" (click)="agent.reload()">
              {{ 'SHARED.retry' | translate }}
            </ion-button>
          } @else {
            &nbsp;
          }
        </p>
      </app-order-section>
    }
  `,
  styleUrl: '../../../components/order/order-card.css',
  styles: `
    a {
      flex: none;
      color: var(--brand-strong);
      font-weight: 600;
      text-decoration: none;
    }
    .retry {
      flex: none;
      margin: 0;
    }
  `,
})
export class DeliveryProgressComponent {
  readonly order = input.required<WithId<Order>>();

  private readonly extras = inject(OrderExtras);
  private readonly navigation = inject(NavController);
  private readonly agentId = computed(() =>
    hasActiveAgent(this.order()) ? this.order().deliveryAgentId : undefined,
  );

  protected readonly agent = resource({
    params: this.agentId,
    loader: () => this.extras.getDeliveryAgent(this.order().id),
  });
  protected readonly canTrack = computed(() => isDeliveryInProgress(this.order()));

  protected onClickTrackOrder(): void {
    const { orderId, deliveryAgentId: agentId, deliveryLatLng } = this.order();
    void this.navigation.navigateForward('location-map', {
      state: { orderId, agentId, routeFromUserSide: true, deliveryLatLng },
    });
  }
}
