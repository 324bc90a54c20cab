import { Component, computed, inject, input } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { ServiceRequest } from '#domain/service/service-request';
import { Bus } from '#app/bus/bus';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { asyncComputed } from '#app/platform/signals/async-computed';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { EmptyStateComponent } from '../ui/empty-state/empty-state.component.ts';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { DayTimePipe } from '../ui/pipes/day-time.pipe.ts';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';
import { ShopDatePipe } from '../ui/pipes/shop-date.pipe.ts';
import { RequestObstacleComponent } from './request-obstacle.component.ts';
import { RequestStatusComponent } from './request-status.component.ts';

/** The content and footer of a page that shows one service request. An administrator can complete it here. */
@Component({
  selector: 'app-service-details',
  imports: [
    DayTimePipe,
    EmptyStateComponent,
    ImagePreloaderDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    LocalDatePipe,
    RequestObstacleComponent,
    RequestStatusComponent,
    ShopDatePipe,
    TranslatePipe,
  ],
  templateUrl: './service-details.component.html',
  styleUrl: './service-details.component.css',
})
export class ServiceDetailsComponent {
  /** Undefined if the page was opened by its URL. */
  readonly request = input.required<WithId<ServiceRequest> | undefined>();

  private readonly bus = inject(Bus);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modals = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);

  protected readonly role = asyncComputed(() => this.signInGate.getStorageRole());
  protected readonly attachments = computed(() => this.request()?.attachments ?? []);

  protected async completeRequest(id: string): Promise<void> {
    await this.dialogs.presentLoading(0, this.texts.completing_request);
    const { succeeded, error } = await this.bus.request('services-feature:completeRequest', id);
    if (!succeeded) return this.dialogs.presentFailure(error);
    await this.dialogs.presentSuccess(this.texts.request_has_been_completed_successfully);
    await this.navigation.navigateBack('service-requests');
  }

  protected imgZoom(url: string): void {
    void this.modals.showImages([{ url }]);
  }

  private get texts() {
    return this.labels.labels.CO_SERVICE_DETAILS;
  }
}
