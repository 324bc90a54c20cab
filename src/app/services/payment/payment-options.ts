import { inject, Service } from '@angular/core';
import type { GatewayName } from '#domain/payment/gateways';
import type { Balances } from '#domain/payment/wallet-shares';
import type { GatewaySettings } from '#domain/settings/payment-settings';
import { readSettings, type Settings } from '#domain/settings/read-settings';
import type { WalletSettings } from '#domain/wallet/wallet-settings';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

export interface OfferedPayments {
  info: Settings<'payment/info'>;
  wallet: WalletSettings;
  /** The settings of the gateways that customers can use. */
  gateways: Partial<Record<GatewayName, GatewaySettings & { id?: string }>>;
}

/** Reads what a customer can pay with. */
@Service()
export class PaymentOptions {
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);

  async load(): Promise<OfferedPayments> {
    const [info, wallet, gateways] = await Promise.all([
      readSettings(this.documents, 'payment/info'),
      readSettings(this.documents, 'settings/wallet'),
      this.loadGateways(),
    ]);
    return { info, wallet, gateways };
  }

  async loadGateways(): Promise<OfferedPayments['gateways']> {
    const names = await this.functions.call('payments-getOfferedGateways');
    const read = async (name: GatewayName) =>
      [name, await this.documents.readFields(`payment/${name}`)] as const;
    return Object.fromEntries(await Promise.all(names.map(read)));
  }

  watchBalances(uid: string, onUpdate: (balances: Balances) => void): LiveSubscription {
    return this.documents.watchOne(`users/${uid}`, user => onUpdate(user?.wallet ?? {}));
  }
}
