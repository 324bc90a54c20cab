import { endpoints, type Provider, type ProviderResult } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { renderSandboxPage } from '#backend/integrations/sandbox/sandbox-page';
import { markup } from '#backend/http/html';
import type { Route } from '#backend/http/route';
import type { ProviderProfile } from '../accounts.ts';
import { minutes } from '#backend/lib/rate-limiter';
import type { TokenSigner } from '../tokens.ts';
import type { CredentialVerifier } from './provider.ts';

const names: Record<Provider, string> = { google: 'Google', facebook: 'Facebook', apple: 'Apple' };

const people = [
  { givenName: 'Asha', familyName: 'Menon', email: 'asha.menon@example.com' },
  { givenName: 'Kabir', familyName: 'Shah', email: 'kabir.shah@example.com' },
  { givenName: 'Sara', familyName: 'Thomas', email: 'sara.thomas@example.com' },
];

const purpose = (provider: Provider) => `${provider} stand-in`;

/** Believes the credentials that the page below hands out. */
export const fakeProvider =
  (provider: Provider, tokens: TokenSigner): CredentialVerifier =>
  async credential => {
    const person = tokens.verify<ProviderProfile>(purpose(provider), credential);
    if (!person) throw new ApiError('denied', `${names[provider]} did not vouch for this sign-in`);
    return person;
  };

/** An account chooser like the provider's own; a refusal can be chosen too. */
export function accountChooser(tokens: TokenSigner, appFolder: string): Route[] {
  const providerOf = (path: string): Provider => {
    const provider = path.slice(endpoints.providerStandIn.length) as Provider;
    if (!Object.hasOwn(names, provider)) throw new ApiError('not-found');
    return provider;
  };
  return [
    {
      method: 'GET',
      path: endpoints.providerStandIn,
      handle: ({ path }) => {
        const main = chooser(names[providerOf(path)]);
        return renderSandboxPage({ title: 'Choose an account', main }, appFolder);
      },
    },
    {
      method: 'POST',
      path: endpoints.providerStandIn,
      async handle({ path, body }) {
        const provider = providerOf(path);
        const answer = answerTo(provider, new URLSearchParams(String(await body(2000))), tokens);
        const main = markup`<p id="answer" data-answer="${JSON.stringify(answer)}">You can close this window.</p>`;
        return renderSandboxPage({ title: names[provider], main, script: handOver }, appFolder);
      },
    },
  ];
}

function answerTo(provider: Provider, form: URLSearchParams, tokens: TokenSigner): ProviderResult {
  const refused = form.get('refused');
  if (refused || !form.get('email')) return { refused: refused === 'cancelled' ? 'cancelled' : 'failed' };
  const [email = '', givenName = '', familyName = ''] = ['email', 'givenName', 'familyName'].map(
    field => form.get(field)?.trim() ?? '',
  );
  // Apple tells the name to the phone alone.
  const displayName = provider === 'apple' ? '' : `${givenName} ${familyName}`.trim();
  const person: ProviderProfile = { subject: email.toLowerCase(), displayName, email };
  return { credential: tokens.sign(purpose(provider), person, minutes(5)), givenName, familyName, email };
}

/** Whoever can open the page can choose an account there, so that nobody has to be kept from hearing the answer. */
const handOver = `
  const providerAnswer = JSON.parse(document.getElementById('answer').dataset.answer);
  (window.opener ?? window.parent).postMessage({ providerAnswer }, '*');
  window.close();
`;

const chooser = (provider: string) => markup`
  <p class="quiet">This page stands in for ${provider}: the shop has no account there yet. Any name will do.</p>
  <div class="card">${people.map(knownPerson)}</div>
  <form class="card" method="post">
    <strong>Another account</strong>
    <label>First name <input name="givenName" required maxlength="60"></label>
    <label>Last name <input name="familyName" maxlength="60"></label>
    <label>E-mail <input name="email" type="email" required maxlength="200"></label>
    <button class="main">Continue</button>
  </form>
  <form class="choices" method="post">
    <button name="refused" value="cancelled">Cancel</button>
    <button name="refused" value="failed">Let ${provider} refuse</button>
  </form>`;

const knownPerson = ({ givenName, familyName, email }: (typeof people)[number]) => markup`
  <form method="post">
    <input type="hidden" name="givenName" value="${givenName}">
    <input type="hidden" name="familyName" value="${familyName}">
    <input type="hidden" name="email" value="${email}">
    <button class="person">
      <span class="initial">${givenName.charAt(0)}</span>
      <span><strong>${givenName} ${familyName}</strong><span class="quiet">${email}</span></span>
    </button>
  </form>`;
