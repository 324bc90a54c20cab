/*
 * Lists the services for staff and holds one switch that turns the services on or off as a whole.
 * The list sends its own request, and each published list makes the page ask for the state of the
 * switch, which arrives in a separate message. The template shows the switch only after a list has
 * arrived. Saving the switch and deleting a service go through the shared admin actions, while
 * creating and editing happen on another page that receives the service as navigation state.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Service } from '#domain/service/service';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { serverValue } from '#app/platform/signals/server-value';

/** The shop's services, and the switch that shows them in the customers' menu. */
@Component({
  selector: 'app-all-services',
  imports: [ADMIN_KIT, LocalDatePipe, TitleCasePipe, TranslatePipe],
  template: `
    <app-admin-page
      menu
      heading="ALL_SERVICES.header_text"
      addLabel="ALL_SERVICES.create_new_service"
      (add)="editService()"
    >
      @if (services.all()) {
        <app-section>
          <app-instant-switch
            label="ALL_SERVICES.active"
            savedText="ALL_SERVICES.services_active_status_changed_successfully"
            request="services-feature:getServicesActiveStatus"
            [(checked)]="isActive"
            [save]="isOn => actions.send('services-feature:changeServiceStatus', isOn)"
          />
        </app-section>
      }
      <app-resource-list [list]="services" emptyText="ALL_SERVICES.no_services" emptyIcon="construct-outline">
        @for (service of services.visible(); track service.id) {
          <app-resource-row
            [name]="service.name | titlecase"
            [detail]="('ALL_SERVICES.created_on' | translate) + ': ' + (service.createdAt | localDate)"
            [image]="service.banner"
            [actions]="[
              { label: 'SHARED.edit', run: () => editService(service) },
              { label: 'SHARED.delete', run: () => deleteService(service), destructive: true },
            ]"
            (open)="editService(service)"
          />
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class AllServicesPage {
  protected readonly actions = inject(AdminActions);
  private readonly bus = screenBus('all-services-page');
  private readonly navigation = inject(NavController);

  /**
   * Starts without a value, so that "not known yet" differs from "off". Saving the switch and
   * messages from the bus both write here.
   */
  protected readonly isActive = serverValue<boolean>();
  /**
   * The request has no arguments, so it asks for the services without passing a limit.
   */
  protected readonly services = new ResourceList({
    request: ['services-feature:getAllServices'],
    rows: 'services-feature:publishAllServices',
  });

  constructor() {
    const { bus } = this;
    // A status without the field becomes false, not undefined: the switch then counts as known and
    // off instead of still waiting.
    bus.on('services-feature:publishServicesActiveStatus', status => this.isActive.set(!!status.isActive));
    // Read with each list, so that a retry after a network failure covers the switch too.
    bus.on('services-feature:publishAllServices', () =>
      bus.publish('services-feature:getServicesActiveStatus'),
    );
  }

  /**
   * Called without an argument by the add button. The state then holds no service, and the next
   * page creates one under a new id.
   */
  protected editService(serviceData?: WithId<Service>): void {
    void this.navigation.navigateForward('create-service', { state: { serviceData } });
  }

  protected deleteService({ id }: WithId<Service>): void {
    void this.actions.delete({
      confirm: 'ALL_SERVICES.are_you_sure_you_want_to_delete_this_service',
      progress: 'ALL_SERVICES.deleting_service',
      // Passed as a function, so that nothing is sent by building these options; the delete action
      // decides when to run it.
      run: () => this.actions.send('services-feature:deleteService', id),
      done: 'ALL_SERVICES.service_has_been_deleted_successfully',
    });
  }
}
