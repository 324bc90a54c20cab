import type { Context, Hono } from 'hono';
import { gatewayNames, type GatewayName } from '#domain/payment/gateways';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Outbox } from '../../sandbox/outbox.ts';
import { Scenario } from '../../sandbox/scenario.ts';
import type { CheckoutRequest } from '../checkout-page.ts';
import type { Fetch } from '../gateway.ts';
import { createFakeCashfree } from './fake-cashfree.ts';
import { createFakePaypal } from './fake-paypal.ts';
import { createFakePaytm } from './fake-paytm.ts';
import { createFakeRazorpay } from './fake-razorpay.ts';
import { createFakeStripe } from './fake-stripe.ts';
import { SandboxLedger, type SandboxPaymentState } from './ledger.ts';
import { renderSandboxCardFrame, renderSandboxCheckout } from './pages.ts';

type GatewayStep = 'start' | 'fetchPayment' | 'capture' | 'cancel' | 'refund';

const BANK_DELAY_MS = 60_000;
const undecidedStates: readonly SandboxPaymentState[] = ['unpaid', 'declined', 'pending'];

/**
 * Replaces the network and the checkout pages of all five gateways. The real adapters send their requests to `fetch`;
 * the checkout page and tests act as the payer through `pay`, `decline` and `delay`, which take an attempt's id.
 */
export class PaymentSandbox {
  readonly scenario = new Scenario('Payment gateways', ['reachable', 'unreachable']);
  readonly ledger: SandboxLedger;
  private readonly appFolder: string;
  private readonly apis: Readonly<Record<GatewayName, Hono>>;
  private readonly responsesToLose: GatewayStep[] = [];

  constructor(store: DocumentStore, outbox: Outbox, appFolder: string) {
    this.appFolder = appFolder;
    this.ledger = new SandboxLedger(store, outbox);
    this.apis = {
      razorpay: createFakeRazorpay(this.ledger),
      stripe: createFakeStripe(this.ledger),
      paypal: createFakePaypal(this.ledger),
      paytm: createFakePaytm(this.ledger),
      cashfree: createFakeCashfree(this.ledger),
    };
  }

  readonly fetch: Fetch = async (url, init) => {
    const { hostname, pathname } = new URL(url);
    const gateway = gatewayNames.find(name => hostname.includes(name));
    if (!gateway || this.scenario.current === 'unreachable') throw new TypeError('fetch failed');
    const response = await this.apis[gateway].request(url, init);
    const lost = this.responsesToLose.findIndex(step => step === identifyStep(init.method, pathname));
    if (lost < 0) return response;
    this.responsesToLose.splice(lost, 1);
    throw new TypeError('fetch failed');
  };

  /** Pays the attempt, or a different `amount` in minor units. Razorpay and PayPal then wait for a capture. */
  async pay(id: string, { amount }: { amount?: number } = {}): Promise<void> {
    const payment = await this.ledger.read(id);
    if (!payment) return;
    const needsCapture = ['razorpay', 'paypal'].includes(payment.gateway) && payment.state !== 'pending';
    const state = needsCapture ? 'approved' : 'paid';
    await this.ledger.transition(id, undecidedStates, { state, amount: amount ?? payment.amount });
  }

  /** Declines the payment. The payer can still pay afterwards. */
  async decline(id: string): Promise<void> {
    await this.ledger.transition(id, [...undecidedStates, 'approved'], { state: 'declined' });
  }

  /** Leaves the payment pending at the bank, which confirms it after `delayMs` unless `pay` or `decline` come first. */
  async delay(id: string, delayMs = BANK_DELAY_MS): Promise<void> {
    const clearsAt = new Date(Date.now() + delayMs);
    await this.ledger.transition(id, undecidedStates, { state: 'pending', clearsAt });
  }

  /** Makes the gateway process the next request of this kind, but fail to respond. */
  loseNextResponse(step: GatewayStep): void {
    this.responsesToLose.push(step);
  }

  /** Makes the gateways reachable and reliable again. */
  resetFaults(): void {
    this.scenario.select('reachable');
    this.responsesToLose.length = 0;
  }

  renderCheckout(c: Context, request: CheckoutRequest, storeName: string): Promise<Response> {
    return renderSandboxCheckout(c, request, storeName, this.appFolder);
  }

  renderCardFrame(c: Context, payLabel: string): Promise<Response> {
    return renderSandboxCardFrame(c, payLabel, this.appFolder);
  }
}

function identifyStep(method: string | undefined, path: string): GatewayStep | undefined {
  if (path.endsWith('/token')) return undefined;
  if (path.includes('/refund')) return 'refund';
  if (path.endsWith('/capture')) return 'capture';
  if (path.endsWith('/cancel')) return 'cancel';
  return method === 'GET' || path.endsWith('/status') ? 'fetchPayment' : 'start';
}
