/*
 * Shows a delivery agent's position on a map and replaces it with a message when there is nothing
 * to follow. Two sources feed the page: the watched order, from which the agent to follow is
 * derived, and the page's bus, which brings positions, the lack of one, and failures. Positions
 * are requested on entry, on a retry and when the derived agent changes; leaving the page or
 * finding no route stops them. A flag that is set between entering and stopping keeps order
 * changes outside that time from starting a new request.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { isCurrentPosition } from '#domain/delivery/agent-position';
import { hasActiveAgent, isDeliveryInProgress } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import type { LatLng } from '#domain/places/geocoding';
import { activePageBus } from '#app/bus/screen-bus';
import { RouteMapComponent } from '#app/components/delivery/route-map/route-map.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { TimeAgoComponent } from '#app/components/ui/time-ago/time-ago.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { RefreshTimer } from '#app/platform/signals/refresh-timer';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { followOrder } from '#app/services/order/follow-order';

/**
 * The keys are also the reasons that the page can hold. "outdated" is never stored as one: the
 * template derives it, and only when no stored reason applies.
 */
const MESSAGES = {
  ended: 'LOCATION_MAP.tracking_ended',
  failed: 'SHARED.some_issue_msg',
  unreachable: 'LOCATION_MAP.route_unavailable',
  /** The agent's device is offline. The map keeps the last position. */
  outdated: 'LOCATION_MAP.waiting_for_agent',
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
    TimeAgoComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header backBtn [backRoute]="ordersRoute" [headerTxt]="'LOCATION_MAP.header_text' | translate" />
    <ion-content [scrollY]="false">
      @let reason = stopReason() ?? (isOutdated() ? 'outdated' : undefined);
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
        } @else if (reason === 'outdated') {
          <app-time-ago [date]="reportedAt()!" />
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
  private readonly clock = inject(ServerClock);
  private readonly config = inject(ConfigService);
  private readonly timer = inject(RefreshTimer);
  private isActive = false;

  protected readonly messages = MESSAGES;
  /**
   * Without navigation state this is an empty object. The back route then leads to the admin
   * orders, and the page has no agent until an order supplies one.
   */
  protected readonly state = navigationState<'location-map'>() ?? {};
  protected readonly ordersRoute =
    `tabs/tabs/${this.state.routeFromUserSide ? 'user-order-history' : 'admin-orders'}` as const;
  /** Compared by value, because each change costs a directions request. */
  protected readonly position = signal<LatLng | undefined>(undefined, {
    // Two undefined positions count as equal as well. A second report of 9.95, 76.25 changes
    // nothing here.
    equal: (a, b) => a?.lat === b?.lat && a?.lng === b?.lng,
  });
  /** The delivery has started, but the agent's device has not reported a position. */
  protected readonly isAgentSilent = signal(false);
  protected readonly stopReason = signal<keyof typeof MESSAGES | undefined>(undefined);
  /**
   * Kept apart from the position, so that an agent who stands still but keeps reporting does not
   * become outdated.
   */
  protected readonly reportedAt = signal<Date | undefined>(undefined);
  protected readonly isOutdated = computed(() => {
    // The result is unused. Reading it makes this value compute again on each tick, since a
    // position grows old without any new report.
    this.timer.tick();
    const { timeToUpdateAgentLocation } = this.config.environment;
    return (
      !!this.position() && !isCurrentPosition(this.reportedAt(), this.clock.now(), timeToUpdateAgentLocation)
    );
  });

  /** Undefined until it has loaded. */
  private readonly order = signal<Order | undefined>(undefined);
  /** Another agent can have taken over since the order list or the chat message was shown. */
  private readonly agentId = computed(() => {
    const order = this.order();
    // Until the order has loaded, the agent from the navigation state is used. After that only the
    // order counts: if it names "dev" but the delivery is not in progress, the result is
    // undefined, even if the state said "rahul".
    if (!order) return this.state.agentId;
    return isDeliveryInProgress(order) ? order.deliveryAgentId : undefined;
  });

  constructor() {
    followOrder(this.state.orderId ?? 0, order => {
      // Has to be read before the order is set, because the agent is derived from it and the
      // comparison below would otherwise never find a change.
      const before = this.agentId();
      this.order.set(order);
      // An order that arrives before the page is entered is only stored; entering then requests
      // its agent.
      if (this.isActive && this.agentId() !== before) this.followAgent();
    });
  }

  ionViewDidEnter(): void {
    this.isActive = true;
    // The handlers are registered before the request at the end of this method, so that no answer
    // can come too early.
    this.bus.on('delivery:publishLatestLatLngOfDeliveryAgent', (lat, lng, reportedAt) => {
      // A position that arrives after a failure also removes the message and its retry button.
      this.stopReason.set(undefined);
      this.reportedAt.set(reportedAt);
      this.position.set({ lat, lng });
    });
    this.bus.on('delivery:noLatLngOfDeliveryAgent', reason => this.showNoPosition(reason));
    this.bus.onFailure('delivery:getLatestLatLngOfDeliveryAgent', () => this.stopReason.set('failed'));
    this.followAgent();
  }

  ionViewWillLeave(): void {
    this.stopFollowing();
  }

  /**
   * Requests positions for the current agent. Without one, it stops the earlier request and tells
   * a delivery that is still to start from one that is over. An order that has not loaded counts
   * as over here.
   */
  protected followAgent(): void {
    const [agentId, order] = [this.agentId(), this.order()];
    this.stopReason.set(undefined);
    if (agentId) return this.bus.publish('delivery:getLatestLatLngOfDeliveryAgent', agentId);
    this.bus.publish('delivery:stopLatestLatLngOfDeliveryAgent');
    // A new agent has yet to start.
    this.showNoPosition(order && hasActiveAgent(order) ? 'waiting' : 'ended');
  }

  private showNoPosition(reason: 'waiting' | 'ended'): void {
    // Clearing the position also keeps the outdated message away. "waiting" is not a stop reason:
    // it only selects the text for a map without a position.
    this.position.set(undefined);
    this.isAgentSilent.set(reason === 'waiting');
    this.stopReason.set(reason === 'ended' ? reason : undefined);
  }

  protected async reportUnreachable(): Promise<void> {
    if (!this.isActive) return; // already reported, or the user has left
    // Clears the active flag, so that a further report from the map returns above instead of
    // opening a second dialog.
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
    // From here on, order changes no longer request an agent, until the page is entered again.
    this.isActive = false;
    this.bus.publish('delivery:stopLatestLatLngOfDeliveryAgent');
  }
}
