import type { Context } from 'hono';
import { html } from 'hono/html';
import type { EnvironmentConfig } from '#domain/config/environment';
import { ApiError } from '#domain/cloud/api-error';
import { gatewayFacts, type AccountKind } from '#domain/payment/gateways';
import { renderStandalonePage, type Html } from '#backend/http/standalone-page';
import { gatewayDefinitions } from './gateway-definitions.ts';
import type { Attempt, Checkout } from './gateway.ts';

export interface CheckoutRequest {
  attempt: Attempt;
  /** The kind of account with which the attempt was started. */
  kind: AccountKind;
  checkout: Checkout;
  returnUrl: string;
}

// The scripts are constant and read their values from the page, so no stored value can end up in code.
const readOptions = `const options = JSON.parse(document.getElementById('checkout').dataset.options);`;

/** Responds with a page or redirect that opens the gateway's own checkout. */
export async function renderGatewayCheckout(
  c: Context,
  { attempt, checkout, returnUrl }: CheckoutRequest,
  shop: EnvironmentConfig,
  appFolder: string,
): Promise<Response> {
  const opening = gatewayDefinitions[checkout.gateway].openCheckout?.(checkout, { attempt, returnUrl, shop });
  if (!opening) throw new ApiError('not-found', 'Card payments have no checkout page');
  if ('redirectTo' in opening) return c.redirect(opening.redirectTo, 303);

  const render = (content: Html, script: string, gatewayScripts: string[] = []) => {
    const main = html`
      <p class="quiet">Opening ${gatewayFacts[checkout.gateway].title}…</p>
      ${content}
    `;
    return renderStandalonePage(c, { title: shop.storeName, main, script, gatewayScripts }, appFolder);
  };
  if ('postTo' in opening) {
    const inputs = Object.entries(opening.fields).map(
      ([name, value]) => html`
        <input type="hidden" name="${name}" value="${value}" />
      `,
    );
    const form = html`
      <form method="post" action="${opening.postTo}">${inputs}</form>
    `;
    return render(form, `document.forms[0].submit();`);
  }
  const loader = html`
    <div id="checkout" data-options="${JSON.stringify(opening.options)}"></div>
    <script src="${opening.script}"></script>
  `;
  return render(loader, `${readOptions}\n  ${opening.open}`, opening.sources);
}
