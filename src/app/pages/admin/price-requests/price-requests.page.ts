/*
 * Lists price requests with a search box and a switch on each row. The search text is a signal
 * shared by the page header and the list. A switch gets a save function bound to its request,
 * which accepts or rejects it by message and, when that succeeds, reports a text of its own. The
 * boolean result goes back to the switch.
 */
import { Component, inject, signal } from '@angular/core';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { AvatarComponent } from '#app/components/ui/avatar/avatar.component';
import { PhoneVerificationComponent } from '#app/components/ui/phone-verification/phone-verification.component';

/** The customers who asked to see prices, each with a switch that shows or hides prices for them. */
@Component({
  selector: 'app-price-requests',
  imports: [ADMIN_KIT, AvatarComponent, PhoneVerificationComponent],
  template: `
    <app-admin-page
      menu
      heading="PRICE_REQUESTS.header_text"
      searchLabel="PRICE_REQUESTS.search"
      [(search)]="searchRequest"
    >
      <app-resource-list
        emptyIcon="pricetags-outline"
        emptyText="PRICE_REQUESTS.no_price_requests"
        [list]="allRequests"
      >
        @for (request of allRequests.visible(); track request.id) {
          <app-resource-row [name]="request.name" [detail]="request.phoneNo">
            <app-avatar leading [url]="request.profilePic" />
            <app-phone-verification badge [record]="request" [phoneNo]="request.phoneNo" />
            <app-instant-switch
              hideLabel
              savedText=""
              [failedText]="
                request.active ? undefined : 'PRICE_REQUEST_SERVICE.some_problem_in_activating_prices'
              "
              [label]="{ text: request.name || request.phoneNo }"
              [checked]="request.active"
              [save]="changePriceReqActive(request.id)"
            />
          </app-resource-row>
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class PriceRequestsPage {
  /**
   * Must stay above the list, which reads this field while it is being created; field initializers
   * run from top to bottom.
   */
  protected readonly searchRequest = signal('');
  protected readonly allRequests = new ResourceList({
    // A function rather than a fixed message, because the list supplies the limit for each
    // request.
    request: limit => ['price-req:getAllPriceRequests', limit],
    rows: 'price-req:publishAllPriceRequests',
    stop: ['price-req:removePriceRequestsSubs'],
    search: this.searchRequest,
  });

  private readonly actions = inject(AdminActions);

  /**
   * Binds the id now and gets the new state later: for the request 'a', switching on calls
   * accept('a') and switching off calls reject('a').
   */
  protected changePriceReqActive(id: string) {
    return (isActive: boolean) => (isActive ? this.accept(id) : this.reject(id));
  }

  private async accept(id: string): Promise<boolean> {
    const isDone = await this.actions.send('price-req:acceptPriceRequest', id);
    // A failed send returns false here without reporting success. The switch shows its own failure
    // text, which the template sets for switching on and leaves undefined for switching off.
    return isDone && this.actions.report(true, 'PRICE_REQUEST_SERVICE.prices_active_for_user');
  }

  private async reject(id: string): Promise<boolean> {
    const isDone = await this.actions.send('price-req:rejectPriceRequest', id);
    return isDone && this.actions.report(true, 'PRICE_REQUESTS.prices_are_inactive_for_user');
  }
}
