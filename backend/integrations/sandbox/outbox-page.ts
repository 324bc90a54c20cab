import { ApiError } from '#domain/cloud/api-error';
import { markup, type SafeHtml } from '#backend/http/html';
import { json, type HttpRequest, type Route } from '#backend/http/route';
import type { Outbox, OutboxMessage } from './outbox.ts';
import type { Scenario } from './scenario.ts';
import { renderSandboxPage } from './sandbox-page.ts';

/** Shows what was sent, and lets whoever tries out the shop choose what the outside services answer. */
export function outboxRoutes(outbox: Outbox, rehearsals: readonly Scenario[], appFolder: string): Route[] {
  // Codes stand in it, and with them everybody's account.
  const onlyFromHere = ({ isLocal: fromHere }: HttpRequest) => {
    if (!fromHere) throw new ApiError('not-found', 'The outbox opens only on the machine that runs the shop');
  };
  return [
    {
      method: 'GET',
      path: '/outbox',
      handle(asked) {
        onlyFromHere(asked);
        if (asked.headers.accept === 'application/json') return json(outbox.newestFirst);
        const main = markup`
          <section id="sent">${sentNotes(outbox.newestFirst)}</section>
          <h2>What the outside services answer</h2>
          ${rehearsals.map(choice)}`;
        return renderSandboxPage({ title: 'Outbox', main, script: keepFresh }, appFolder);
      },
    },
    {
      method: 'POST',
      path: '/outbox',
      async handle(asked) {
        onlyFromHere(asked);
        const form = new URLSearchParams(String(await asked.body(1000)));
        const chosen = rehearsals.find(({ service }) => service === form.get('service'));
        chosen?.choose(form.get('answer') ?? '');
        return { status: 303, headers: { Location: '/outbox' } };
      },
    },
  ];
}

const keepFresh = `
  setInterval(async () => {
    const page = await fetch('/outbox').then(answer => answer.text()).catch(() => undefined);
    const news = page && new DOMParser().parseFromString(page, 'text/html').getElementById('sent');
    const shown = document.getElementById('sent');
    if (news && news.innerHTML !== shown.innerHTML) shown.replaceWith(news);
  }, 2000);
`;

function sentNotes(notes: readonly OutboxMessage[]): SafeHtml[] {
  if (!notes.length)
    return [
      markup`<p class="quiet">Text messages and notices appear here as soon as the shop sends some.</p>`,
    ];
  return notes.map(
    ({ kind, to, at, title = '', text }) => markup`
      <article class="card">
        <div class="line">
          <span class="chip">${kind}</span>
          <span class="quiet">${to} · ${at.toLocaleTimeString()}</span>
        </div>
        <strong>${title}</strong>
        <p>${text}</p>
      </article>`,
  );
}

const choice = ({ service, outcomes: answers, current: now }: Scenario) => markup`
  <form class="card" method="post">
    <input type="hidden" name="service" value="${service}">
    <strong>${service}</strong>
    <div class="choices">${answers.map(
      answer =>
        markup`<button name="answer" value="${answer}" aria-pressed="${String(answer === now)}">${answer}</button>`,
    )}</div>
  </form>`;
