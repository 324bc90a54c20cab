import type { Context } from 'hono';
import { html } from 'hono/html';
import { gatewayFacts } from '#domain/payment/gateways';
import { renderStandalonePage } from '#backend/http/standalone-page';
import { buildCardFrameScript } from '../card-frame.ts';
import type { CheckoutRequest } from '../checkout-page.ts';
import { formatMinorUnits } from './format.ts';

const testModeChip = html`
  <span class="chip">No real money moves</span>
`;

const otherOutcomes = html`
  <p class="quiet">Other outcomes to try</p>
  <div class="choices">
    <button name="choice" value="pay-and-stay">Pay, but never return</button>
    <button name="choice" value="delay">Bank answers in a minute</button>
  </div>
`;

export function renderSandboxCheckout(
  c: Context,
  { attempt, checkout }: CheckoutRequest,
  storeName: string,
  appFolder: string,
): Promise<Response> {
  const main = html`
    <form class="stack" method="post" action="/pay/sandbox/${attempt.id}">
      <div class="card">
        <div class="line">
          <strong>${storeName}</strong>
          ${testModeChip}
        </div>
        <p class="amount">${formatMinorUnits(attempt)}</p>
      </div>
      <button class="main" name="choice" value="pay">Pay</button>
      <div class="choices equal">
        <button name="choice" value="decline">Decline</button>
        <button name="choice" value="close">Close</button>
      </div>
      ${otherOutcomes}
    </form>
  `;
  return renderStandalonePage(
    c,
    { title: `${gatewayFacts[checkout.gateway].title} sandbox`, main },
    appFolder,
  );
}

const cardScript = buildCardFrameScript(`
  let choice;
  async function validateCard(button) {
    choice = button.value;
    if (!/^\\d{16}$/.test(form.elements.number.value.replaceAll(' ', ''))) return 'Your card number is incomplete.';
  }
  async function confirmCard(clientSecret, returnUrl) {
    const id = /^pi_(.+)_secret_/.exec(clientSecret)[1];
    if (choice === 'ask-bank') {
      const bankPage = new URL('/pay/' + id, location.href).href;
      if (returnUrl) return bankPage;
      location.assign(bankPage);
      return new Promise(() => {});
    }
    await fetch('/pay/sandbox/' + id, { method: 'POST', body: new URLSearchParams({ choice }), redirect: 'manual' });
    if (choice === 'pay-and-stay') await new Promise(() => {});
  }
`);

export function renderSandboxCardFrame(c: Context, payLabel: string, appFolder: string): Promise<Response> {
  const main = html`
    <form class="stack">
      <div class="card">
        <div class="line">
          <strong>Stripe sandbox</strong>
          ${testModeChip}
        </div>
        <label>
          Card number
          <input name="number" value="4242 4242 4242 4242" inputmode="numeric" autocomplete="off" />
        </label>
        <div class="choices equal">
          <label>
            Expiry
            <input value="12 / 40" readonly />
          </label>
          <label>
            CVC
            <input value="123" readonly />
          </label>
        </div>
      </div>
      <p id="error" class="error" role="alert"></p>
      <button class="main" name="choice" value="pay" disabled>${payLabel}</button>
      <div class="choices equal">
        <button name="choice" value="decline">Decline</button>
        <button name="choice" value="ask-bank">Bank asks first</button>
      </div>
      ${otherOutcomes}
    </form>
  `;
  return renderStandalonePage(c, { title: 'Card', hasHeader: false, main, script: cardScript }, appFolder);
}
