import { Component, inject, signal } from '@angular/core';
import {
  AlertController,
  IonButton,
  IonCard,
  IonCardContent,
  IonContent,
  IonSpinner,
  IonToolbar,
  NavController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { Listed } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { screenBus } from '../../../bus/screen-bus.ts';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component.ts';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';

/** Milliseconds after which a list that is not there yet counts as unreadable. */
const patience = 10_000;

/** The shopper's address book. */
@Component({
  selector: 'app-user-addresses',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonSpinner,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './user-addresses.page.html',
  styleUrl: './user-addresses.page.css',
})
export class UserAddressesPage {
  protected readonly addressesData = signal<Listed<Address>[]>([]);
  protected readonly showLoader = signal(true);
  protected readonly isUnreadable = signal(false);
  protected readonly showAddAddressBtn = signal(false);

  private isAsking = false;

  private readonly alerts = inject(AlertController);
  private readonly bus = screenBus('user-addresses-page');
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);

  constructor() {
    this.bus.on('user:publishAllSavedAddresses', addresses => {
      this.addressesData.set(addresses);
      this.showLoader.set(false);
      this.isUnreadable.set(false);
    });
    this.bus.on('user:deleteAddressSuccess', () =>
      this.endDeleting(this.labels.labels.USER_ADDRESSES.address_deleted_msg),
    );
    this.bus.on('requestFailed', async request => {
      if (request === 'user:getAllSavedAddresses') this.endWaiting();
      if (request === 'user:deleteAddress') await this.endDeleting(this.labels.labels.SHARED.some_issue_msg);
    });
    this.ask();
    setTimeout(() => this.showAddAddressBtn.set(true), 500);
  }

  protected ask(): void {
    this.isUnreadable.set(false);
    this.bus.publish('user:getAllSavedAddresses');
    // Without a connection the service goes on trying, and its list may still come.
    setTimeout(() => this.endWaiting(), patience);
  }

  /** A list that is shown already stays. */
  private endWaiting(): void {
    this.isUnreadable.set(this.showLoader());
  }

  protected goToPage(route: string, addressData?: Listed<Address>): void {
    const addressLength = this.addressesData().length;
    void this.navigation.navigateForward(route, {
      state: { addressLength, ...(addressData && { addressData }) },
    });
  }

  protected editAddress(address: Listed<Address>): void {
    this.goToPage('new-address', address);
  }

  protected async deleteAlertConfirm(address: Listed<Address>): Promise<void> {
    if (this.isAsking) return; // a second tap
    this.isAsking = true;
    const { SHARED, USER_ADDRESSES } = this.labels.labels;
    const alert = await this.alerts.create({
      message: USER_ADDRESSES.address_delete_sure_alert_msg,
      buttons: [
        { text: SHARED.cancel, role: 'cancel' },
        { text: SHARED.delete, role: 'destructive', handler: () => void this.deleteAddress(address) },
      ],
    });
    await alert.present();
    this.isAsking = false;
  }

  private async deleteAddress(address: Listed<Address>): Promise<void> {
    await this.shared.presentLoading(5000);
    this.bus.publish('user:deleteAddress', address);
  }

  private async endDeleting(message: string): Promise<void> {
    await this.shared.loading?.dismiss();
    await this.shared.presentAlert(message);
  }
}
