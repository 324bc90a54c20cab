import { Hono, type MiddlewareHandler } from 'hono';
import { html } from 'hono/html';
import { ApiError } from '#domain/cloud/api-error';
import { SANDBOX_TAP_PARAMETER } from '#domain/links/sandbox-tap';
import { isAllowedOrigin, isLocalRequest } from '#backend/http/client-ip';
import { readBody, type HttpEnv } from '#backend/http/request';
import { sendJson } from '#backend/http/response';
import type { Outbox, OutboxMessage } from './outbox.ts';
import type { Scenario } from './scenario.ts';
import { renderStandalonePage, type Html } from '#backend/http/standalone-page';

/** The sandbox outbox page: lists sent messages and lets a tester choose how each fake service responds. */
export function outboxRoutes(
  outbox: Outbox,
  scenarios: readonly Scenario[],
  appFolder: string,
): Hono<HttpEnv> {
  return new Hono<HttpEnv>()
    .get('/outbox', requireLocalRequest, c => {
      if (c.req.header('Accept') === 'application/json') return sendJson(c, outbox.newestFirst);
      const main = html`
        <section id="sent">${renderMessages(outbox.newestFirst)}</section>
        <h2>What the outside services answer</h2>
        ${scenarios.map(renderScenarioForm)}
      `;
      return renderStandalonePage(c, { title: 'Outbox', main, script: autoRefreshScript }, appFolder);
    })
    .post('/outbox', requireLocalRequest, async c => {
      const form = new URLSearchParams(await readBody(c, 1000));
      const scenario = scenarios.find(({ service }) => service === form.get('service'));
      scenario?.select(form.get('answer') ?? '');
      return c.redirect('/outbox', 303);
    });
}

/** The outbox contains sign-in codes, which give access to every account. */
const requireLocalRequest: MiddlewareHandler<HttpEnv> = (c, next) => {
  if (!isLocalRequest(c.env.incoming))
    throw new ApiError('not-found', 'The outbox is only available from localhost');
  if (!isAllowedOrigin(c.env.incoming)) throw new ApiError('denied', 'Other sites cannot use the outbox');
  return next();
};

/** Mounted first behind a proxy, where a remote request cannot be told reliably from a local one. */
export const closedOutboxRoute = new Hono<HttpEnv>().all('/outbox', () => {
  throw new ApiError('not-found', 'The outbox is not available behind a proxy');
});

const autoRefreshScript = `
  setInterval(async () => {
    const html = await fetch('/outbox').then(response => response.text()).catch(() => undefined);
    const latest = html && new DOMParser().parseFromString(html, 'text/html').getElementById('sent');
    const current = document.getElementById('sent');
    if (latest && latest.innerHTML !== current.innerHTML) current.replaceWith(latest);
  }, 2000);
`;

function renderMessages(messages: readonly OutboxMessage[]): Html[] {
  if (!messages.length)
    return [
      html`
        <p class="quiet">Text messages and notices appear here as soon as the shop sends some.</p>
      `,
    ];
  return messages.map(
    ({ kind, to, at, title = '', text, link }) => html`
      <article class="card">
        <div class="line">
          <span class="chip">${kind}</span>
          <span class="quiet">${to} · ${at.toLocaleTimeString()}</span>
        </div>
        <strong>${title}</strong>
        <p>${text}</p>
        ${link && renderTapLink(link)}
      </article>
    `,
  );
}

const renderTapLink = (link: object) => html`
  <a href="/?${SANDBOX_TAP_PARAMETER}=${encodeURIComponent(JSON.stringify(link))}">Open in the app</a>
`;

const renderScenarioForm = ({ service, outcomes, current }: Scenario) => html`
  <form class="card" method="post">
    <input type="hidden" name="service" value="${service}" />
    <strong>${service}</strong>
    <div class="choices">
      ${outcomes.map(
        outcome => html`
          <button name="answer" value="${outcome}" aria-pressed="${String(outcome === current)}">
            ${outcome}
          </button>
        `,
      )}
    </div>
  </form>
`;
