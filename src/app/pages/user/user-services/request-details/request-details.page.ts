/*
 * Shows one service request, starting from the copy in the navigation state and following it from
 * there. The template hands the current value to the details component, so a new value needs no
 * code here.
 */
import { Component } from '@angular/core';
import { ServiceDetailsComponent } from '#app/components/service-request/service-details.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { followServiceRequest } from '#app/services/services-feature/follow-service-request';

/** One of the customer's own service requests. */
@Component({
  selector: 'app-request-details',
  imports: [PageHeaderComponent, ServiceDetailsComponent, TranslatePipe],
  template: `
    <app-page-header
      backBtn
      backRoute="user-services"
      [headerTxt]="'REQUEST_DETAILS.header_text' | translate"
    />
    <app-service-details [request]="request()" />
  `,
})
export default class RequestDetailsPage {
  /**
   * Without navigation state the optional chaining passes undefined on, so a missing request has
   * to be bearable for both the follower and the details component.
   */
  protected readonly request = followServiceRequest(navigationState<'request-details'>()?.requestData);
}
