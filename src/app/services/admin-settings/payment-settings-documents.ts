import { inject, Service } from '@angular/core';
import type {
  GatewaySettings,
  PaymentForm,
  PaymentInfo,
  PaytmSettings,
  RazorPaySettings,
} from '#domain/settings/payment-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** How people can pay. What is secret lies in documents of its own, which only administrators can read. */
@Service()
export class PaymentSettingsDocuments {
  private readonly bus = serviceBus('admin-settings-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly store = inject(LocalStore);

  initializeSubscriptions(): void {
    this.bus.on('admin-settings:savePaymentSettingsData', form => this.savePaymentSettingsData(form));
    this.bus.on('admin-settings:getPaytmData', async () =>
      this.bus.publish('admin-settings:publishPaytmData', await this.withSecret<PaytmSettings>('paytm')),
    );
    this.bus.on('admin-settings:getRazorPayData', async () =>
      this.bus.publish(
        'admin-settings:publishRazorPayData',
        await this.withSecret<RazorPaySettings>('razorpay'),
      ),
    );
    this.bus.on('admin-settings:getPaymentInfoData', () => this.getPaymentInfoData());
  }

  /** Not active also when it cannot be read. */
  async getStripeData(): Promise<GatewaySettings> {
    const stripe = await this.errors.guard('admin-settings-service:getStripeData', () =>
      this.documents.read<GatewaySettings>('payment/stripe'),
    );
    return stripe?.active === undefined ? { active: false } : stripe;
  }

  getPaymentGateway(name: 'paypal' | 'cashfree'): Promise<GatewaySettings | undefined> {
    return this.errors.guard('admin-settings-service:getPaymentGateway', () =>
      this.documents.read<GatewaySettings>(`payment/${name}`),
    );
  }

  private async getPaymentInfoData(): Promise<void> {
    if (!(await this.store.get('uid'))) return;
    const info = await this.documents.read<PaymentInfo>('payment/info');
    this.bus.publish('admin-settings:publishPaymentInfoData', info);
  }

  private async withSecret<Settings extends object>(gateway: string): Promise<Settings | undefined> {
    // Its public id is a field of that name.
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
      ...secret('paytm', 'key', paytmKey),
      ...secret('razorpay', 'keySecret', razorpayKeySecret),
    ]);
    this.bus.publish('admin-settings:savePaymentSettingsDataSuccess');
  }
}

/** An empty field is one that was never filled in, and takes no stored secret away. */
const secret = (gateway: string, field: string, value: string) =>
  value
    ? [{ kind: 'merge' as const, path: `payment/${gateway}/private/keys`, data: { [field]: value } }]
    : [];
