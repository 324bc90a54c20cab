/*
 * Lists vendors with actions to add, edit and delete them, and shows the feature switch once at
 * least one vendor is visible. Each published list triggers a request for the state of the switch,
 * whose answer arrives on a topic of its own and is put into the signal bound to the switch.
 * Editing happens on another page, which receives the vendor through the navigation state.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Vendor } from '#domain/vendor/vendor';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { NavController } from '#app/platform/ionic';
import { serverValue } from '#app/platform/signals/server-value';

/** The shop's vendors, and the switch of the whole feature. */
@Component({
  selector: 'app-all-vendors',
  imports: [ADMIN_KIT, TitleCasePipe],
  template: `
    <app-admin-page
      heading="ALL_VENDORS.header_text"
      backTo="all-settings"
      addLabel="SHARED.add_new"
      (add)="editVendor()"
    >
      @if (vendors.visible().length) {
        <app-section>
          <app-instant-switch
            label="ALL_VENDORS.active"
            request="vendor:getActiveStatus"
            [(checked)]="isMultiVendorActive"
            [save]="isOn => actions.send('vendor:toggleMultiVendorActive', isOn)"
          />
        </app-section>
      }
      <app-resource-list [list]="vendors" emptyText="ALL_VENDORS.no_vendors" emptyIcon="storefront-outline">
        @for (vendor of vendors.visible(); track vendor.id) {
          <app-resource-row
            [name]="vendor.name | titlecase"
            [detail]="vendor.phone ?? ''"
            [image]="vendor.image"
            [active]="vendor.active"
            [actions]="[
              { label: 'SHARED.edit', run: () => editVendor(vendor) },
              { label: 'SHARED.delete', run: () => deleteVendor(vendor), destructive: true },
            ]"
            (open)="editVendor(vendor)"
          />
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class AllVendorsPage {
  /**
   * Protected and not private, because the template sends the new state of the switch through it.
   */
  protected readonly actions = inject(AdminActions);
  private readonly bus = screenBus('all-vendors-page');
  private readonly navigation = inject(NavController);

  /**
   * Bound both ways: the bus sets it from the server's answer, and the switch writes the user's
   * choice to it.
   */
  protected readonly isMultiVendorActive = serverValue<boolean>();
  protected readonly vendors = new ResourceList({
    request: ['vendor:getAllVendors'],
    rows: 'vendor:publishAllVendors',
  });

  constructor() {
    // A status without the field counts as switched off.
    this.bus.on('vendor:publishActiveStatus', status => this.isMultiVendorActive.set(!!status.active));
    // Read with each list, so that a retry after a network failure covers the switch too.
    this.bus.on('vendor:publishAllVendors', () => this.bus.publish('vendor:getActiveStatus'));
  }

  /**
   * Without an argument, as from the add button, the state holds no vendor and the next page
   * starts a new one. The passed vendor is the copy from this list, which may be older than the
   * stored record.
   */
  protected editVendor(vendorData?: WithId<Vendor>): void {
    void this.navigation.navigateForward('add-vendor', { state: { vendorData } });
  }

  protected deleteVendor({ id, name }: WithId<Vendor>): void {
    void this.actions.delete({
      confirm: 'ALL_VENDORS.delete_vendor_msg',
      name,
      // Passed as a function, so that building these options does not yet send the request.
      run: () => this.actions.send('vendor:deleteVendor', id),
      done: 'ALL_VENDORS.vendor_deleted',
    });
  }
}
