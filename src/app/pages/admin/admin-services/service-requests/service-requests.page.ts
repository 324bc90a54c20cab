/*
 * Shows the service requests in two tabs, each with a list of its own for one status. Both lists
 * send the same request topic and listen to the same answer topic, so each one picks out the
 * answers for its status. Opening a request hands the whole object to the details page, which does
 * not load it again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { ServiceRequest, ServiceRequestStatus } from '#domain/service/service-request';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { RequestObstacleComponent } from '#app/components/service-request/request-obstacle.component';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { PhoneVerificationComponent } from '#app/components/ui/phone-verification/phone-verification.component';
import { IonButton, IonIcon, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/**
 * Builds the list for one tab. The status is fixed here, and the list supplies the limit whenever
 * it makes a request.
 */
const listRequests = (status: ServiceRequestStatus) =>
  new ResourceList({
    request: limit => ['services-feature:getAllRequests', status, limit],
    rows: 'services-feature:publishAllRequests',
    // The second value of an answer is the status it was made for. Without this check, an answer
    // with completed requests would also fill the pending tab.
    accepts: ([, listed]) => listed === status,
  });

/** All customers' service requests, pending and completed, newest first. */
@Component({
  selector: 'app-service-requests',
  imports: [
    ADMIN_KIT,
    IonButton,
    IonIcon,
    LocalDatePipe,
    PhoneVerificationComponent,
    RequestObstacleComponent,
    TranslatePipe,
  ],
  templateUrl: './service-requests.page.html',
  styles: `
    [role='listitem'] {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-s);
      padding: var(--space-m) var(--page-margin);
    }
    [role='listitem']:not(:last-child) {
      border-block-end: 1px solid var(--color-divider);
    }
    .text {
      flex: 1 1 18rem;
      overflow-wrap: anywhere;
    }
    p {
      margin: 2px 0 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    time {
      white-space: nowrap;
    }
    ion-button {
      margin: 0;
    }
  `,
})
export default class ServiceRequestsPage {
  private readonly navigation = inject(NavController);

  protected readonly activeTab = signal(0);
  /**
   * Both lists are created together with the page, not when their tab is first opened. The const
   * assertion keeps the label keys as exact text types.
   */
  protected readonly tabs = [
    {
      label: 'SERVICE_REQUESTS.pending',
      emptyText: 'SERVICE_REQUESTS.no_pending_requests',
      list: listRequests('Pending'),
    },
    {
      label: 'SERVICE_REQUESTS.completed',
      emptyText: 'SERVICE_REQUESTS.no_completed_requests',
      list: listRequests('Completed'),
    },
  ] as const;
  /**
   * A list that has not arrived counts as empty. With 0 pending and 2 completed requests the
   * result is true; with none in either, or before the first answer, it is false.
   */
  protected readonly hasRequests = computed(() => this.tabs.some(({ list }) => list.all()?.length));

  protected viewDetails(requestData: WithId<ServiceRequest>): void {
    void this.navigation.navigateForward('request-complete', { state: { requestData } });
  }
}
