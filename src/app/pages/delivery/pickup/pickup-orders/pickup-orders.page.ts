import { Component, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { PickDropOrder, PickDropStatus } from '#domain/pick-drop/pick-drop-order';
import { mapsDirectionsUrl } from '#domain/places/maps-directions';
import { PickDropCardComponent } from '#app/components/pick-drop/pick-drop-card.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { GrowingList } from '#app/components/ui/load-more/growing-list';
import { LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonButton, IonContent, IonLabel, IonToolbar, NavController } from '#app/platform/ionic';
import { IonSegment, IonSegmentButton, IonSegmentContent, IonSegmentView } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { PickDropService } from '#app/services/pick-drop/pick-drop.service';

const TABS: readonly { name: 'pending' | 'picked' | 'delivered'; statuses: readonly PickDropStatus[] }[] = [
  { name: 'pending', statuses: ['pending'] },
  { name: 'picked', statuses: ['picked'] },
  { name: 'delivered', statuses: ['delivered', 'cancelled'] },
];

/** The agent's pick-and-drop jobs: to pick up, under way and finished. */
@Component({
  selector: 'app-pickup-orders',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSegmentContent,
    IonSegmentView,
    IonToolbar,
    LoadingStateComponent,
    LoadMoreComponent,
    PageHeaderComponent,
    PickDropCardComponent,
    TranslatePipe,
  ],
  templateUrl: './pickup-orders.page.html',
  styles: `
    ion-segment-content {
      padding: var(--page-margin);
    }
    ion-button {
      margin: 0;
    }
  `,
})
export default class PickupOrdersPage {
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly pickDrop = inject(PickDropService);

  protected readonly tabs = TABS.map(({ name, statuses }) => ({
    name,
    jobs: new GrowingList({ load: limit => this.pickDrop.getDeliveryAgentOrders(statuses, limit) }),
  }));
  protected readonly mapsDirectionsUrl = mapsDirectionsUrl;
  private isStarting = false;

  protected async startPickup(job: WithId<PickDropOrder>): Promise<void> {
    // The job leaves the list at once, so a second tap could hit the next one.
    if (this.isStarting) return;
    this.isStarting = true;
    await this.dialogs.presentLoading();
    const outcome = await this.pickDrop.setStatus(job.id, 'picked');
    await this.dialogs.dismissLoading();
    this.isStarting = false;
    if (outcome === 'saved') await this.continuePickup(job);
    else if (outcome === 'failed') await this.dialogs.presentFailure();
    else await this.dialogs.presentResult(this.labels.labels.ORDER_DETAILS.status_conflict_msg, 'warning');
  }

  protected async continuePickup(order: WithId<PickDropOrder>): Promise<void> {
    await this.navigation.navigateForward('pickup-navigation', { state: { order } });
  }
}
