import { Hono, type Context, type Next } from 'hono';
import { html } from 'hono/html';
import { ApiError } from '#domain/cloud/api-error';
import { endpoints } from '#domain/cloud/protocol';
import { appFolder, type BackendContext } from '#backend/context';
import { readBody, type HttpEnv } from '#backend/http/request';
import { renderStandalonePage } from '#backend/http/standalone-page';
import { currentClient } from '#backend/lib/current-client';
import { FairShare } from '#backend/lib/fair-share';
import { RateLimiter } from '#backend/lib/rate-limiter';
import { translateFor } from '#backend/services/translate';
import { checkAttempt } from './check-attempt.ts';
import { checkLimiter } from './check-payment.function.ts';
import { returnPath } from './start-attempt.ts';
import { ATTEMPT_ID_PATTERN, awaitsMoney, readAttempt, type StoredAttempt } from './stored-attempt.ts';

const MAX_WEBHOOK_BYTES = 256 * 1024;
const MAX_IDS_PER_WEBHOOK = 10;
const ID_PARAMETER = `:id{${ATTEMPT_ID_PATTERN}}`;

const webhookLimiter = new RateLimiter(1, 5000);

/** For webhooks that are being received. Anybody can send one, and never finish it. */
const memory = new FairShare({ total: 400 * MAX_WEBHOOK_BYTES, maxPerAccount: 40 * MAX_WEBHOOK_BYTES });

async function limitMemory(c: Context<HttpEnv>, next: Next): Promise<void> {
  const { account } = currentClient()!;
  const size = Math.min(Number(c.req.header('Content-Length') ?? Infinity), MAX_WEBHOOK_BYTES);
  memory.add(account, size);
  try {
    if (memory.exceedsShare(account)) throw new ApiError('too-many', 'Too many webhooks at once');
    await next();
  } finally {
    memory.add(account, -size);
  }
}

/** The pages that a customer passes on the way to and from a gateway, and the gateways' webhook. */
export function payRoutes(backend: BackendContext): Hono<HttpEnv> {
  const { store, gateways } = backend;

  async function findAttempt(c: Context<HttpEnv>): Promise<StoredAttempt> {
    const attempt = await readAttempt(c.req.param('id')!, store);
    if (!attempt) throw new ApiError('not-found', 'Payment not found');
    return attempt;
  }

  return new Hono<HttpEnv>()
    .get(`${endpoints.pay}card`, c => gateways.renderCardFrame(c))
    .get(endpoints.pay + ID_PARAMETER, async c => {
      const attempt = await findAttempt(c);
      const { id, status, checkout, accountKind: kind } = attempt;
      if (status !== 'started' || !checkout) return renderReturnPage(c, attempt, backend);
      // The sandbox page is on this host, under whichever name the tester reaches it.
      const returnUrl = (kind === 'sandbox' ? '' : backend.publicUrl) + returnPath(id);
      return gateways.renderCheckout(c, { attempt, kind, checkout, returnUrl });
    })
    .on(['GET', 'POST'], returnPath(ID_PARAMETER), async c => {
      // What a gateway posts here has passed through the customer's browser, so it proves nothing.
      c.env.incoming.resume();
      const known = await findAttempt(c);
      const checked =
        checkLimiter.tryConsume(known.id) && (await checkAttempt(known.id, backend, { hasEnded: true }));
      return renderReturnPage(c, checked ? checked.attempt : known, backend);
    })
    .post(`${endpoints.pay}webhook`, limitMemory, async c => {
      // The webhook only prompts a check, so it needs no signature.
      const ids = new Set((await readBody(c, MAX_WEBHOOK_BYTES)).match(new RegExp(ATTEMPT_ID_PATTERN, 'g')));
      for (const id of [...ids].slice(0, MAX_IDS_PER_WEBHOOK)) {
        const attempt = await readAttempt(id, store);
        if (attempt && awaitsMoney(attempt) && webhookLimiter.tryConsume(id))
          await store.transaction(tx => tx.enqueue('checkPayment', { id }));
      }
      return c.body(null, 200);
    });
}

async function renderReturnPage(c: Context, { status, userId }: StoredAttempt, backend: BackendContext) {
  const label = (section: string, name: string) => translateFor(userId, section, name, backend.store);
  const outcome =
    status === 'paid'
      ? label('ORDER_SERVICE', 'payment_is_successful')
      : status === 'started'
        ? label('PAYMENT', 'not_confirmed_yet')
        : label('SHARED', 'payment_failed');
  const main = html`
    <div class="card" dir="auto">
      <strong>${await outcome}</strong>
      <p class="quiet">${await label('PAYMENT', 'return_to_app')}</p>
    </div>
  `;
  const { storeName } = await backend.environment();
  // A browser lets the page close itself if the app opened it.
  return renderStandalonePage(c, { title: storeName, main, script: 'if (opener) close();' }, appFolder);
}
