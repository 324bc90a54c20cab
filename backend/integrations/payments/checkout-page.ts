import type { Context } from 'hono';
import { html } from 'hono/html';
import type { EnvironmentConfig } from '#domain/config/environment';
import { ApiError } from '#domain/cloud/api-error';
import { gatewayTitles, type AccountKind } from '#domain/payment/gateways';
import { renderSandboxPage, type Html } from '../sandbox/sandbox-page.ts';
import type { Attempt, Checkout } from './gateway.ts';

export interface CheckoutRequest {
  attempt: Attempt;
  /** The kind of account with which the attempt was started. */
  kind: AccountKind;
  checkout: Checkout;
  returnUrl: string;
}

const CHECKOUT_TIMEOUT_SECONDS = 25 * 60;

// The scripts are constant and read their values from the page, so no stored value can end up in code.
const readOptions = `const options = JSON.parse(document.getElementById('checkout').dataset.options);`;
const razorpayScript = `${readOptions}
  new Razorpay({ ...options, modal: { ondismiss: () => location.replace(options.callback_url) } }).open();`;
const cashfreeScript = `${readOptions}
  Cashfree({ mode: options.mode }).checkout({ paymentSessionId: options.paymentSessionId, redirectTarget: '_self' });`;
const paytmScript = `document.forms[0].submit();`;

/** Responds with a page or redirect that opens the gateway's own checkout. */
export async function renderGatewayCheckout(
  c: Context,
  { attempt, checkout, returnUrl }: CheckoutRequest,
  shop: EnvironmentConfig,
  appFolder: string,
): Promise<Response> {
  const render = (content: Html, script: string, gatewayScripts: string[] = []) => {
    const main = html`
      <p class="quiet">Opening ${gatewayTitles[checkout.gateway]}…</p>
      ${content}
    `;
    return renderSandboxPage(c, { title: shop.storeName, main, script, gatewayScripts }, appFolder);
  };
  const loadScript = (url: string, options: object) => html`
    <div id="checkout" data-options="${JSON.stringify(options)}"></div>
    <script src="${url}"></script>
  `;

  switch (checkout.gateway) {
    case 'razorpay': {
      const { description, image, theme } = shop.razorpay;
      const options = {
        key: checkout.keyId,
        order_id: checkout.orderId,
        amount: attempt.amount,
        currency: attempt.currency,
        name: shop.storeName,
        description,
        image,
        theme,
        prefill: checkout.prefill,
        notes: { attempt: attempt.id },
        timeout: CHECKOUT_TIMEOUT_SECONDS,
        callback_url: returnUrl,
      };
      const content = loadScript('https://checkout.razorpay.com/v1/checkout.js', options);
      return render(content, razorpayScript, ['https://*.razorpay.com']);
    }
    case 'cashfree': {
      const content = loadScript('https://sdk.cashfree.com/js/v3/cashfree.js', checkout);
      return render(content, cashfreeScript, ['https://sdk.cashfree.com']);
    }
    case 'paytm': {
      const form = html`
        <form method="post" action="${checkout.url}">
          <input type="hidden" name="mid" value="${checkout.mid}" />
          <input type="hidden" name="orderId" value="${attempt.id}" />
          <input type="hidden" name="txnToken" value="${checkout.txnToken}" />
        </form>
      `;
      return render(form, paytmScript);
    }
    case 'paypal':
      return c.redirect(checkout.url, 303);
    case 'stripe':
      throw new ApiError('not-found', 'Card payments have no checkout page');
  }
}
