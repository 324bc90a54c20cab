import { inject, Service } from '@angular/core';
import type { RecordAt } from '#domain/cloud/document-types';
import type { PaymentChanges } from '#domain/settings/payment-settings';
import { readSettings } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { writes } from '#app/platform/cloud/writes';
import { LocalStore } from '#app/platform/storage/local-store';

/** Reads and saves payment settings. Secrets are stored in separate documents that only admins can read. */
@Service()
export class PaymentSettingsDocuments {
  private readonly bus = serviceBus('admin-settings-service');
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);
  private readonly store = inject(LocalStore);

  initializeSubscriptions(): void {
    this.bus.on('admin-settings:savePaymentSettingsData', form => this.savePaymentSettingsData(form));
    this.bus.on('admin-settings:getPaytmData', async () =>
      this.bus.publish('admin-settings:publishPaytmData', await this.readGatewayWithSecrets('paytm')),
    );
    this.bus.on('admin-settings:getRazorPayData', async () =>
      this.bus.publish('admin-settings:publishRazorPayData', await this.readGatewayWithSecrets('razorpay')),
    );
    this.bus.on('admin-settings:getPaymentInfoData', () => this.getPaymentInfoData());
  }

  private async getPaymentInfoData(): Promise<void> {
    if (!(await this.store.get('uid'))) return;
    const info = await readSettings(this.documents, 'payment/info');
    this.bus.publish('admin-settings:publishPaymentInfoData', info);
  }

  private async readGatewayWithSecrets<Gateway extends 'paytm' | 'razorpay'>(
    gateway: Gateway,
  ): Promise<RecordAt<`payment/${Gateway}`> | undefined> {
    // `read` would overwrite the gateway's own `id` field with the document id.
    const settings = await this.documents.readFields(`payment/${gateway}`);
    if (!settings || (await this.store.get('userRole')) !== 'admin') return settings;
    return { ...settings, ...(await this.documents.readFields(`payment/${gateway}/private/keys`)) };
  }

  private async savePaymentSettingsData({
    paytmActive,
    paytmMerchantId,
    paytmKey,
    razorpayActive,
    razorpayId,
    razorpayKeySecret,
    upiManual,
    ...info
  }: PaymentChanges): Promise<void> {
    const storedUpiManual = upiManual?.qrCode?.startsWith('data:')
      ? {
          ...upiManual,
          qrCode: await this.files.upload('paymentSettings/QRCode/image/qrCode.png', upiManual.qrCode),
        }
      : upiManual;
    const changes = [
      writes.merge('payment/paytm', { active: paytmActive, merchantId: paytmMerchantId }),
      writes.merge('payment/razorpay', { active: razorpayActive, id: razorpayId }),
      writes.merge('payment/info', { ...info, upiManual: storedUpiManual }),
      writes.merge('payment/paytm/private/keys', { key: paytmKey }),
      writes.merge('payment/razorpay/private/keys', { keySecret: razorpayKeySecret }),
    ].filter(({ data }) => Object.values(data).some(value => value !== undefined));
    if (changes.length) await this.documents.batch(changes);
    this.bus.publish('admin-settings:savePaymentSettingsDataSuccess');
  }
}
