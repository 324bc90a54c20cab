import { Component, computed, inject, input, resource } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { OrderSectionComponent } from '#app/components/order/order-section/order-section.component';
import { NavController } from '#app/platform/ionic';
import { Screens } from '#app/platform/navigation/screens';
import { OrderExtras } from '#app/services/order/order-extras';

/** Who delivers an order, and whether the delivery has started. Shows nothing until an agent is assigned. */
@Component({
  selector: 'app-delivery-progress',
  imports: [IonButton, OrderSectionComponent, TranslatePipe],
  template: `
    @if (agent.hasValue() && agent.value(); as contact) {
      <app-order-section [heading]="'USER_ORDER_DETAILS.delivery_agent' | translate">
        @if (canTrack()) {
          <ion-button slot="end" size="small" fill="outline" (click)="onClickTrackOrder()">
            {{ 'USER_ORDER_DETAILS.track_order' | translate }}
          </ion-button>
        }
        <p class="split">
          <bdi>{{ contact.name }}</bdi>
          <a dir="ltr" [href]="'tel:' + contact.phoneNo">{{ contact.phoneNo }}</a>
        </p>
        @if (progress(); as label) {
          <p class="muted">{{ label | translate }}</p>
        }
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
  `,
})
export class DeliveryProgressComponent {
  readonly order = input.required<WithId<Order>>();

  private readonly extras = inject(OrderExtras);
  private readonly navigation = inject(NavController);
  private readonly screens = inject(Screens);
  private readonly agentId = computed(() => this.order().deliveryAgentId || undefined);

  protected readonly agent = resource({
    params: this.agentId,
    loader: () => this.extras.getDeliveryAgent(this.order().id),
  });
  protected readonly canTrack = computed(() => {
    const { status, deliveryStatus } = this.order();
    const isUnderWay = deliveryStatus === 'inProgress' && (status === 'Confirmed' || status === 'Dispatched');
    return isUnderWay && this.screens.has('location-map');
  });
  protected readonly progress = computed(() => {
    const { status, deliveryStatus = 'notStarted' } = this.order();
    if (status === 'Confirmed' && deliveryStatus === 'notStarted')
      return 'USER_ORDER_DETAILS.delivery_not_started';
    return status === 'Delivered' && deliveryStatus === 'delivered' ? 'SHARED.delivered' : '';
  });

  protected onClickTrackOrder(): void {
    const { deliveryAgentId: agentId, deliveryLatLng } = this.order();
    void this.navigation.navigateForward('location-map', {
      state: { agentId, routeFromUserSide: true, deliveryLatLng },
    });
  }
}
