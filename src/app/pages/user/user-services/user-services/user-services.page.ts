/*
 * Lists the shop's services beside the user's own requests and opens a page for whichever is
 * tapped. Both lists arrive as bus messages: the constructor subscribes, and each entry to the
 * page publishes the two questions that lead to answers. The signals keep the last answer, so the
 * template can draw from them at any time. A tapped item travels whole in the navigation state,
 * which gives the next page something to show before it asks the server.
 */
import { Component, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { serviceBannerUrl, type Service } from '#domain/service/service';
import type { ServiceRequest } from '#domain/service/service-request';
import { screenBus } from '#app/bus/screen-bus';
import { RequestStatusComponent } from '#app/components/service-request/request-status.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { IonButton, IonContent, IonIcon, IonLabel, IonToolbar, NavController } from '#app/platform/ionic';
import { IonSegment, IonSegmentButton, IonSegmentContent, IonSegmentView } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { asyncComputed } from '#app/platform/signals/async-computed';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '#app/services/auth/sign-in-gate';

/** The shop's services, and the customer's own requests for them. */
@Component({
  selector: 'app-user-services',
  imports: [
    EmptyStateComponent,
    ImagePreloaderDirective,
    IonButton,
    IonContent,
    IonIcon,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSegmentContent,
    IonSegmentView,
    IonToolbar,
    LoadingStateComponent,
    LocalDatePipe,
    PageHeaderComponent,
    RequestStatusComponent,
    TranslatePipe,
  ],
  templateUrl: './user-services.page.html',
  styleUrl: './user-services.page.css',
})
export default class UserServicesPage {
  private readonly bus = screenBus('user-services-page');
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);

  /**
   * Undefined until the first answer arrives, which is different from an empty list, meaning that
   * there are no services. The same holds for the requests below.
   */
  protected readonly services = signal<readonly WithId<Service>[] | undefined>(undefined);
  protected readonly requests = signal<readonly WithId<ServiceRequest>[] | undefined>(undefined);
  protected readonly storeInfo = asyncComputed(() => this.store.get('storeInfo'));
  protected readonly bannerUrl = serviceBannerUrl;

  constructor() {
    // Subscribing in the constructor happens once per page and before the first load, so no answer
    // can be missed. Doing it on each entry would risk handling every message several times.
    this.bus.on('services-feature:publishAllServicesForHome', services => this.services.set(services));
    this.bus.on('services-feature:publishUserRequests', requests => this.requests.set(requests));
  }

  /**
   * Ionic keeps a page alive beneath the ones opened from it and calls this again on return, so a
   * request submitted meanwhile is asked for too.
   */
  ionViewWillEnter(): void {
    this.load();
  }

  /**
   * Asks for both lists without waiting. The answers come in either order, and each fills its own
   * signal.
   */
  protected load(): void {
    this.bus.publish('services-feature:getAllServicesForHome');
    this.bus.publish('services-feature:getUserRequests');
  }

  protected async onClickService(serviceData: WithId<Service>): Promise<void> {
    const { must_be_user_to_access_services_msg } = this.labels.labels.CO_CATEGORY_GRID;
    // The message is handed to the gate, and unless the gate reports a signed-in user the page
    // stays where it is.
    if (await this.signInGate.checkLoginStatus(must_be_user_to_access_services_msg))
      await this.navigation.navigateForward('service-response', {
        state: { serviceId: serviceData.id, serviceData },
      });
  }

  /**
   * Needs no sign-in check, unlike opening a service, because the list holds the user's own
   * requests.
   */
  protected onClickRequest(requestData: WithId<ServiceRequest>): void {
    void this.navigation.navigateForward('request-details', { state: { requestData } });
  }
}
