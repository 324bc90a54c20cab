import type { Context } from 'hono';
import { html } from 'hono/html';
import { nativeAppOrigins } from '#backend/http/headers';
import { renderStandalonePage } from '#backend/http/standalone-page';

/**
 * Builds the script of a card frame, which exchanges `CardFrameEvent` and `CardFrameCommand` messages with the app.
 * `cardScript` defines `validateCard(button)`, which resolves to an error text or nothing, and
 * `confirmCard(clientSecret, returnUrl)`, which resolves to the bank's page if the app has to open it. The form's main
 * button has to be disabled until the script runs, because a tap would only load the frame again.
 */
export const buildCardFrameScript = (cardScript: string) => `
  const form = document.forms[0];
  const appOrigins = [location.origin, ...${JSON.stringify(nativeAppOrigins)}];
  // frame-ancestors limits the parent to the app.
  const notifyApp = event => parent.postMessage(event, '*');
  const setBusy = isBusy => form.querySelectorAll('button').forEach(button => (button.disabled = isBusy));
  const showError = text => (document.getElementById('error').textContent = text ?? '');
  ${cardScript}
  form.addEventListener('submit', async event => {
    event.preventDefault();
    setBusy(true);
    const error = await validateCard(event.submitter).catch(failure => failure.message);
    showError(error);
    if (error) setBusy(false);
    else notifyApp({ type: 'cardEntered' });
  });
  addEventListener('message', async ({ source, origin, data }) => {
    if (source !== parent || !appOrigins.includes(origin)) return;
    if (data?.type === 'resetCard') setBusy(false);
    if (data?.type !== 'confirmCard') return;
    // The outcome is not reported: the backend asks the gateway for it.
    const url = await confirmCard(data.clientSecret, data.returnUrl).catch(failure => showError(failure.message));
    notifyApp(url ? { type: 'bankPageRequired', url } : { type: 'cardFinished' });
  });
  setBusy(false);
`;

const stripeScript = buildCardFrameScript(`
  const stripe = Stripe(form.dataset.key);
  const base = { fontSize: '16px', color: getComputedStyle(document.body).color };
  const card = stripe.elements().create('card', { style: { base } });
  card.mount('#card');
  card.on('change', ({ error }) => showError(error?.message));
  let paymentMethodId;
  async function validateCard() {
    const { paymentMethod, error } = await stripe.createPaymentMethod({ type: 'card', card });
    paymentMethodId = paymentMethod?.id;
    return error?.message;
  }
  async function confirmCard(clientSecret, returnUrl) {
    const payment = { payment_method: paymentMethodId, ...(returnUrl && { return_url: returnUrl }) };
    const options = { handleActions: !returnUrl };
    const { error, paymentIntent } = await stripe.confirmCardPayment(clientSecret, payment, options);
    showError(error?.message);
    const url = paymentIntent?.next_action?.redirect_to_url?.url;
    // Some banks have no page of their own, so Stripe asks for them.
    if (!url && paymentIntent?.status === 'requires_action') await stripe.handleNextAction({ clientSecret });
    return url;
  }
`);

export function renderStripeCardFrame(
  c: Context,
  publishableKey: string,
  payLabel: string,
  appFolder: string,
) {
  const main = html`
    <form class="stack" data-key="${publishableKey}">
      <div class="card"><div id="card"></div></div>
      <p id="error" class="error" role="alert"></p>
      <button class="main" disabled>${payLabel}</button>
    </form>
    <script src="https://js.stripe.com/endive/stripe.js"></script>
  `;
  const gatewayScripts = ['https://js.stripe.com', 'https://*.js.stripe.com'];
  return renderStandalonePage(
    c,
    { title: 'Card', hasHeader: false, main, script: stripeScript, gatewayScripts },
    appFolder,
  );
}
