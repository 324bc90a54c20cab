import { Component, inject, signal } from '@angular/core';
import { nextPickDropStatus, type PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import { NavigationMapComponent } from '#app/components/delivery/navigation-map/navigation-map.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { watchWhileShown } from '#app/platform/cloud/watch-while-shown';
import { IonButton, IonContent, IonFooter, IonToolbar, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { PickDropService } from '#app/services/pick-drop/pick-drop.service';

/** Guides the agent to a job's drop point, and marks the package as delivered. */
@Component({
  selector: 'app-pickup-navigation',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
    NavigationMapComponent,
    OfflineNoteComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header backBtn [headerTxt]="'PICKUP_NAVIGATION.header_text' | translate" />
    <ion-content [scrollY]="false">
      <app-navigation-map
        labelSection="PICKUP_NAVIGATION"
        [center]="order?.pickup"
        [destination]="order?.drop"
        [active]="isNavigating()"
      />
    </ion-content>
    @if (order) {
      <ion-footer>
        <app-offline-note />
        <ion-toolbar>
          <ion-button
            expand="block"
            size="large"
            [disabled]="isSaving()"
            (click)="packageDelivered(order.id)"
          >
            {{ 'PICKUP_NAVIGATION.package_delivered' | translate }}
          </ion-button>
        </ion-toolbar>
      </ion-footer>
    }
  `,
})
export default class PickupNavigationPage {
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly pickDrop = inject(PickDropService);

  protected readonly order = navigationState<'pickup-navigation'>()?.order;
  protected readonly isNavigating = signal(false);
  /** Whether the delivery is being saved, or the page is about to close. */
  protected readonly isSaving = signal(false);
  /** Whether a request to finish the delivery has failed. The server may have carried it out, and only its answer was lost. */
  private hasFailedToSave = false;

  constructor() {
    const { order } = this;
    if (order) watchWhileShown(() => this.pickDrop.watchJob(order.id, job => void this.handleChange(job)));
  }

  ionViewDidEnter(): void {
    this.isNavigating.set(true);
  }

  ionViewWillLeave(): void {
    this.isNavigating.set(false);
  }

  protected async packageDelivered(id: string): Promise<void> {
    this.isSaving.set(true);
    await this.dialogs.presentLoading();
    const outcome = await this.pickDrop.setStatus(id, 'delivered');
    if (outcome === 'failed') {
      this.hasFailedToSave = true;
      this.isSaving.set(false);
      return this.dialogs.presentFailure();
    }
    if (outcome === 'conflict') return this.endWithConflict();
    await this.dialogs.dismissLoading();
    await this.navigation.navigateBack('pickup-orders');
  }

  /** Stops the agent if the job is closed or given to another agent on the way. */
  private async handleChange(job: PickDropOrder | undefined): Promise<void> {
    if (this.isSaving() || (job && nextPickDropStatus[job.status] === 'delivered')) return;
    this.isSaving.set(true);
    if (this.hasFailedToSave && job?.status === 'delivered')
      await this.navigation.navigateBack('pickup-orders');
    else await this.endWithConflict(job?.status === 'cancelled');
  }

  private async endWithConflict(isCancelled = false): Promise<void> {
    this.isNavigating.set(false);
    const { CHAT_BOT, ORDER_DETAILS } = this.labels.labels;
    const message = isCancelled ? CHAT_BOT.order_is_cancelled : ORDER_DETAILS.status_conflict_msg;
    await this.dialogs.presentResult(message, 'warning');
    await this.navigation.navigateBack('pickup-orders');
  }
}
