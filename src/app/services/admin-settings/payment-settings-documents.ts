import { inject, Service } from '@angular/core';
import type {
  PaymentForm,
  PaymentInfo,
  PaytmSettings,
  RazorPaySettings,
} from '#domain/settings/payment-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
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
      this.bus.publish(
        'admin-settings:publishPaytmData',
        await this.readGatewayWithSecrets<PaytmSettings>('paytm'),
      ),
    );
    this.bus.on('admin-settings:getRazorPayData', async () =>
      this.bus.publish(
        'admin-settings:publishRazorPayData',
        await this.readGatewayWithSecrets<RazorPaySettings>('razorpay'),
      ),
    );
    this.bus.on('admin-settings:getPaymentInfoData', () => this.getPaymentInfoData());
  }

  private async getPaymentInfoData(): Promise<void> {
    if (!(await this.store.get('uid'))) return;
    const info = await this.documents.read<PaymentInfo>('payment/info');
    this.bus.publish('admin-settings:publishPaymentInfoData', info);
  }

  private async readGatewayWithSecrets<Settings extends object>(
    gateway: string,
  ): Promise<Settings | undefined> {
    // `read` would overwrite the gateway's own `id` field with the document id.
    const settings = await this.documents.readFields<Settings>(`payment/${gateway}`);
    if (!settings || (await this.store.get('userRole')) !== 'admin') return settings;
    return { ...settings, ...(await this.documents.readFields<object>(`payment/${gateway}/private/keys`)) };
  }

  private async savePaymentSettingsData(form: PaymentForm): Promise<void> {
    const {
      paytmActive,
      paytmMerchantId,
      paytmKey,
      razorpayActive,
      razorpayId,
      razorpayKeySecret,
      upiManual,
      ...info
    } = form;
    const qrCode = upiManual.qrCode.startsWith('data:')
      ? await this.files.upload('paymentSettings/QRCode/image/qrCode.png', upiManual.qrCode)
      : upiManual.qrCode;
    await this.documents.batch([
      { kind: 'merge', path: 'payment/paytm', data: { active: paytmActive, merchantId: paytmMerchantId } },
      { kind: 'merge', path: 'payment/razorpay', data: { active: razorpayActive, id: razorpayId } },
      { kind: 'merge', path: 'payment/info', data: { ...info, upiManual: { ...upiManual, qrCode } } },
      ...buildSecretWrites('paytm', 'key', paytmKey),
      ...buildSecretWrites('razorpay', 'keySecret', razorpayKeySecret),
    ]);
    this.bus.publish('admin-settings:savePaymentSettingsDataSuccess');
  }
}

/** An empty value means the field was left untouched, so the stored secret is not overwritten. */
const buildSecretWrites = (gateway: string, field: string, value: string) =>
  value
    ? [{ kind: 'merge' as const, path: `payment/${gateway}/private/keys`, data: { [field]: value } }]
    : [];
