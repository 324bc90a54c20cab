import { Component, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IonButton, IonContent, IonToolbar, NavController } from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { serverValue } from '#app/platform/signals/server-value';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** The shopper's address book. */
@Component({
  selector: 'app-user-addresses',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  templateUrl: './user-addresses.page.html',
  styleUrl: './user-addresses.page.css',
})
export default class UserAddressesPage {
  protected readonly addressesData = serverValue<WithId<Address>[]>();
  protected readonly showAddAddressBtn = signal(false);

  private readonly bus = screenBus('user-addresses-page');
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);

  constructor() {
    this.bus.on('user:publishAllSavedAddresses', addresses => this.addressesData.set(addresses));
    this.getAllSavedAddresses();
    setTimeout(() => this.showAddAddressBtn.set(true), 500);
  }

  protected getAllSavedAddresses(): void {
    this.bus.publish('user:getAllSavedAddresses');
  }

  /** The editor offers a choice of the default address only if it is told that there are others. */
  protected goToPage(route: 'new-address', addressData?: WithId<Address>): void {
    const addressLength = this.addressesData()?.length;
    void this.navigation.navigateForward(route, {
      state: { addressLength, ...(addressData && { addressData }) },
    });
  }

  protected editAddress(address: WithId<Address>): void {
    this.goToPage('new-address', address);
  }

  protected async deleteAlertConfirm(address: WithId<Address>): Promise<void> {
    const { SHARED, USER_ADDRESSES } = this.labels.labels;
    const options = { confirm: SHARED.delete, isDestructive: true };
    if (!(await this.dialogs.presentAlertConfirm(USER_ADDRESSES.address_delete_sure_alert_msg, options)))
      return;
    await this.dialogs.presentLoading();
    const { succeeded, error } = await this.bus.request('user:deleteAddress', address);
    await (succeeded
      ? this.dialogs.presentSuccess(USER_ADDRESSES.address_deleted_msg)
      : this.dialogs.presentFailure(error));
  }
}
