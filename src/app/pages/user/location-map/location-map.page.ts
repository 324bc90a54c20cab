import { Component, inject, signal } from '@angular/core';
import type { LatLng } from '#domain/places/geocoding';
import { activePageBus } from '#app/bus/screen-bus';
import { RouteMapComponent } from '#app/components/delivery/route-map/route-map.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonButton, IonContent, IonFooter, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { Dialogs } from '#app/services/dialogs/dialogs';

const MESSAGES = {
  ended: 'LOCATION_MAP.tracking_ended',
  failed: 'SHARED.some_issue_msg',
  unreachable: 'LOCATION_MAP.route_unavailable',
} as const;

/** Follows an order's delivery agent on the way to the delivery address, for the customer or for staff. */
@Component({
  selector: 'app-location-map',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    OfflineNoteComponent,
    PageHeaderComponent,
    RouteMapComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header backBtn [backRoute]="ordersRoute" [headerTxt]="'LOCATION_MAP.header_text' | translate" />
    <ion-content [scrollY]="false">
      @let reason = stopReason();
      <app-route-map
        [zoom]="13"
        [destination]="state.deliveryLatLng"
        [position]="position()"
        [waitingText]="
          (isAgentSilent() ? 'LOCATION_MAP.waiting_for_agent' : 'LOCATION_MAP.initializing_map') | translate
        "
        [message]="reason ? (messages[reason] | translate) : ''"
        (unreachable)="reportUnreachable()"
      >
        @if (reason === 'failed') {
          <ion-button size="small" fill="outline" (click)="followAgent()">
            {{ 'SHARED.retry' | translate }}
          </ion-button>
        }
      </app-route-map>
    </ion-content>
    <ion-footer><app-offline-note /></ion-footer>
  `,
})
export default class LocationMapPage {
  private readonly bus = activePageBus('location-map-page');
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private isActive = false;

  protected readonly messages = MESSAGES;
  protected readonly state = navigationState<'location-map'>() ?? {};
  protected readonly ordersRoute =
    `tabs/tabs/${this.state.routeFromUserSide ? 'user-order-history' : 'admin-orders'}` as const;
  /** Compared by value, because each change costs a directions request. */
  protected readonly position = signal<LatLng | undefined>(undefined, {
    equal: (a, b) => a?.lat === b?.lat && a?.lng === b?.lng,
  });
  /** The delivery has started, but the agent's device has not reported a position. */
  protected readonly isAgentSilent = signal(false);
  protected readonly stopReason = signal<keyof typeof MESSAGES | undefined>(undefined);

  ionViewDidEnter(): void {
    this.isActive = true;
    this.bus.on('delivery:publishLatestLatLngOfDeliveryAgent', (lat, lng) => {
      this.stopReason.set(undefined);
      this.position.set({ lat, lng });
    });
    this.bus.on('delivery:noLatLngOfDeliveryAgent', reason => {
      this.position.set(undefined);
      this.isAgentSilent.set(reason === 'waiting');
      this.stopReason.set(reason === 'ended' ? reason : undefined);
    });
    this.bus.onFailure('delivery:getLatestLatLngOfDeliveryAgent', () => this.stopReason.set('failed'));
    this.followAgent();
  }

  ionViewWillLeave(): void {
    this.stopFollowing();
  }

  protected followAgent(): void {
    const { agentId } = this.state;
    this.stopReason.set(agentId ? undefined : 'ended');
    if (agentId) this.bus.publish('delivery:getLatestLatLngOfDeliveryAgent', agentId);
  }

  protected async reportUnreachable(): Promise<void> {
    if (!this.isActive) return; // already reported, or the user has left
    this.stopFollowing();
    this.stopReason.set('unreachable');
    const { LOCATION_MAP, SHARED } = this.labels.labels;
    await this.dialogs.presentDialog({
      tone: 'failure',
      message: LOCATION_MAP.invalid_address_msg,
      backdropDismiss: false,
      buttons: [{ text: SHARED.ok, handler: () => void this.navigation.navigateRoot(this.ordersRoute) }],
    });
  }

  private stopFollowing(): void {
    this.isActive = false;
    this.bus.publish('delivery:stopLatestLatLngOfDeliveryAgent');
  }
}
