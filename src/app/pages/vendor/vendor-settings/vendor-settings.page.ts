import { Component, inject, signal } from '@angular/core';
import { ADMIN_KIT, Editor } from '#app/components/admin/index';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { VendorService } from '#app/services/vendor/vendor.service';

/** Lets a vendor close and reopen their own store. The administrator's `active` flag is separate. */
@Component({
  selector: 'app-vendor-settings',
  imports: [ADMIN_KIT, StatusChipComponent, TranslatePipe],
  template: `
    <app-admin-page menu heading="VENDOR_SETTINGS.header_text">
      @if (editor.loaded()) {
        <app-section>
          @if (isInactive()) {
            <div>
              <app-status-chip tone="bad">{{ 'ADMIN_ORDERS.vendor_inactive' | translate }}</app-status-chip>
            </div>
          }
          <app-switch-field label="VENDOR_SETTINGS.active" [formField]="editor.form.activeByVendor" />
        </app-section>
      } @else {
        <app-loading-state [failed]="hasFailed()" (retry)="loadSettings()" />
      }
      <app-save-bar saveLabel="VENDOR_SETTINGS.save" [editor]="editor" />
    </app-admin-page>
  `,
})
export default class VendorSettingsPage {
  private readonly vendors = inject(VendorService);
  private vendorId = '';

  protected readonly hasFailed = signal(false);
  protected readonly isInactive = signal(false);
  protected readonly editor = new Editor({
    defaults: { activeByVendor: true },
    save: (_, setting) => this.vendors.updateVendorInfo(this.vendorId, setting),
  });

  ionViewWillEnter(): void {
    void this.loadSettings();
  }

  protected async loadSettings(): Promise<void> {
    this.hasFailed.set(false);
    const vendor = await this.vendors.getVendorData();
    if (!vendor) return this.hasFailed.set(true);
    this.vendorId = vendor.id;
    this.isInactive.set(vendor.active === false);
    this.editor.load(vendor);
  }
}
