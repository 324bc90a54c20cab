import { inject, Service } from '@angular/core';
import { gatewayNames, type GatewayName } from '#domain/payment/gateways';
import type { Balances } from '#domain/payment/wallet-shares';
import type { GatewaySettings, PaymentInfo } from '#domain/settings/payment-settings';
import type { User } from '#domain/user/user';
import type { WalletSettings } from '#domain/wallet/wallet-settings';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';

export interface OfferedPayments {
  info: PaymentInfo | undefined;
  wallet: Partial<WalletSettings>;
  /** The settings of the gateways that customers can use. */
  gateways: Partial<Record<GatewayName, GatewaySettings & { id?: string }>>;
}

/** Reads what a customer can pay with. */
@Service()
export class PaymentOptions {
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);

  async load(): Promise<OfferedPayments> {
    const [info, wallet = {}, gateways] = await Promise.all([
      this.documents.readFields<PaymentInfo>('payment/info'),
      this.documents.readFields<WalletSettings>('settings/wallet'),
      Promise.all(gatewayNames.map(async name => [name, await this.readOfferedGateway(name)] as const)),
    ]);
    return { info, wallet, gateways: Object.fromEntries(gateways) };
  }

  watchBalances(uid: string, onUpdate: (balances: Balances) => void): LiveSubscription {
    return this.documents.watchOne<User>(`users/${uid}`, user => onUpdate(user?.wallet ?? {}));
  }

  private async readOfferedGateway(name: GatewayName): Promise<OfferedPayments['gateways'][GatewayName]> {
    const settings = await this.documents.readFields<GatewaySettings & { id?: string }>(`payment/${name}`);
    if (name === 'razorpay' && !settings?.id) return undefined;
    if (name === 'paytm' && !this.config.environment.envPaytmActive) return undefined;
    return settings?.active ? settings : undefined;
  }
}
