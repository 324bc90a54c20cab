/*
 * Passes the service request from the navigation state to the shared details component and adds a
 * header that leads back to the list. It neither loads nor changes anything itself.
 */
import { Component } from '@angular/core';
import { ServiceDetailsComponent } from '#app/components/service-request/service-details.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';

/** One service request, as staff see it. */
@Component({
  selector: 'app-request-complete',
  imports: [PageHeaderComponent, ServiceDetailsComponent, TranslatePipe],
  template: `
    <app-page-header
      backBtn
      backRoute="service-requests"
      [headerTxt]="'REQUEST_COMPLETE.header_text' | translate"
    />
    <app-service-details [request]="requestData" />
  `,
})
export default class RequestCompletePage {
  /**
   * Read once, when the page is created, and undefined if it was opened without a request.
   */
  protected readonly requestData = navigationState<'request-complete'>()?.requestData;
}
