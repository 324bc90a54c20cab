import { Hono } from 'hono';
import { html } from 'hono/html';
import { ApiError } from '#domain/cloud/api-error';
import { readBody, type HttpEnv } from '#backend/http/request';
import { renderStandalonePage } from '#backend/http/standalone-page';
import type { PaymentSandbox } from './payment-sandbox.ts';

/** Receives the payer's choice from the sandbox's checkout page and card frame. */
export function paymentSandboxRoutes(sandbox: PaymentSandbox, appFolder: string): Hono<HttpEnv> {
  return new Hono<HttpEnv>().post('/pay/sandbox/:id', async c => {
    const choice = new URLSearchParams(await readBody(c, 1000)).get('choice');
    const id = c.req.param('id');
    if (!(await sandbox.ledger.read(id))) throw new ApiError('not-found', 'Payment not found');

    if (choice === 'pay' || choice === 'pay-and-stay') await sandbox.pay(id);
    if (choice === 'decline') await sandbox.decline(id);
    if (choice === 'delay') await sandbox.delay(id);
    if (choice !== 'pay-and-stay') return c.redirect(`/pay/back/${id}`, 303);
    const main = html`
      <p class="card">
        The shop has not been told about this payment. It finds out when it next asks the gateway.
      </p>
    `;
    return renderStandalonePage(c, { title: 'Paid', main }, appFolder);
  });
}
