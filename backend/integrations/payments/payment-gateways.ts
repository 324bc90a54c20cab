import type { Context } from 'hono';
import type { EnvironmentConfig } from '#domain/config/environment';
import { ApiError } from '#domain/cloud/api-error';
import type { AccountKind, GatewayName } from '#domain/payment/gateways';
import { readSettings } from '#domain/settings/read-settings';
import type { DocumentStore } from '#backend/engine/store/store';
import { parseKeys } from './accounts.ts';
import { renderStripeCardFrame } from './card-frame.ts';
import { renderGatewayCheckout, type CheckoutRequest } from './checkout-page.ts';
import { gatewayDefinitions } from './gateway-definitions.ts';
import type { Fetch, Gateway } from './gateway.ts';
import type { PaymentSandbox } from './sandbox/payment-sandbox.ts';

export interface GatewayAccount {
  gateway: Gateway;
  kind: AccountKind;
  /** The `active` setting. A started attempt is checked and refunded even if the gateway is no longer active. */
  isActive: boolean;
  /** Whether it can charge in the shop's currency. */
  acceptsCurrency: boolean;
  /** The key id, publishable key, client id, merchant id or app id. */
  publicId: string;
}

interface Options {
  store: DocumentStore;
  environment(): Promise<EnvironmentConfig>;
  appFolder: string;
  /** Present exactly if the shop is in sandbox mode. */
  sandbox?: PaymentSandbox;
}

const MAX_LABEL_LENGTH = 60;

/** Provides the adapter and the checkout page for each gateway, according to the keys that are stored for it. */
export class PaymentGateways {
  private readonly options: Options;
  /** An adapter is reused while its configuration is unchanged, because it may cache an access token. */
  private readonly adapters = new Map<GatewayName, { configuration: string; gateway: Gateway }>();

  constructor(options: Options) {
    this.options = options;
  }

  /**
   * Reads the gateway's current keys. Returns undefined if they are missing or of a kind that this shop must not
   * use: a shop in sandbox mode uses only sandbox and test accounts, and any other shop only live ones.
   */
  async account(name: GatewayName): Promise<GatewayAccount | undefined> {
    const { store, sandbox } = this.options;
    const [settings = {}, secrets = {}, environment] = await Promise.all([
      store.readFields(`payment/${name}`),
      store.readFields(`payment/${name}/private/keys`),
      this.options.environment(),
    ]);
    const parsed = parseKeys(name, settings, secrets, environment);
    if (!parsed || (parsed.kind === 'live') === Boolean(sandbox)) return undefined;

    const { keys, kind } = parsed;
    const configuration = JSON.stringify([keys, environment.storeName, environment.paytm]);
    let adapter = this.adapters.get(name);
    if (adapter?.configuration !== configuration) {
      const send: Fetch = (url, init) => {
        store.assertOutsideTransaction();
        return (kind === 'sandbox' && sandbox ? sandbox.fetch : fetch)(url, init);
      };
      adapter = { configuration, gateway: gatewayDefinitions[name].connect(keys, send, environment) };
      this.adapters.set(name, adapter);
    }
    const isActive = settings['active'] === true;
    const acceptsCurrency =
      gatewayDefinitions[name].acceptsCurrency?.(environment.currencyCode, kind) ?? true;
    return { gateway: adapter.gateway, kind, isActive, acceptsCurrency, publicId: keys.id };
  }

  /** Responds with the page that hands a started attempt over to its gateway. Stripe uses the card frame instead. */
  async renderCheckout(c: Context, request: CheckoutRequest): Promise<Response> {
    const { store, sandbox, appFolder } = this.options;
    const [environment, settings] = await Promise.all([
      this.options.environment(),
      readSettings(store, 'settings/store'),
    ]);
    const storeName = settings.storeName || environment.storeName;
    if (request.kind !== 'sandbox')
      return renderGatewayCheckout(c, request, { ...environment, storeName }, appFolder);
    if (!sandbox) throw new ApiError('not-found', 'Payment not found');
    return sandbox.renderCheckout(c, request, storeName);
  }

  /** Responds with Stripe's card form, which the app shows in a frame. See `CardFrameEvent` for its messages. */
  async renderCardFrame(c: Context): Promise<Response> {
    const { sandbox, appFolder } = this.options;
    const account = await this.account('stripe');
    if (!account?.isActive) throw new ApiError('not-found', 'Card payments are not available');
    const payLabel = c.req.query('label')?.slice(0, MAX_LABEL_LENGTH) || 'Pay';
    return account.kind === 'sandbox' && sandbox
      ? sandbox.renderCardFrame(c, payLabel)
      : renderStripeCardFrame(c, account.publicId, payLabel, appFolder);
  }
}
