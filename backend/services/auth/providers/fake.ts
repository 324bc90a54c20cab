import { Hono } from 'hono';
import { html } from 'hono/html';
import { endpoints, type Provider, type ProviderResult } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { renderStandalonePage } from '#backend/http/standalone-page';
import { readBody, type HttpEnv } from '#backend/http/request';
import type { ProviderProfile } from '../accounts.ts';
import { minutes } from '#backend/lib/rate-limiter';
import type { TokenSigner } from '../tokens.ts';
import type { CredentialVerifier } from './provider.ts';

const providerNames: Record<Provider, string> = { google: 'Google', facebook: 'Facebook', apple: 'Apple' };

const sampleUsers = [
  { givenName: 'Asha', familyName: 'Menon', email: 'asha.menon@example.com' },
  { givenName: 'Kabir', familyName: 'Shah', email: 'kabir.shah@example.com' },
  { givenName: 'Sara', familyName: 'Thomas', email: 'sara.thomas@example.com' },
];

const tokenPurpose = (provider: Provider) => `${provider} fake sign-in`;

/** Accepts the credentials issued by the fake account chooser below. */
export const createFakeVerifier =
  (provider: Provider, tokens: TokenSigner): CredentialVerifier =>
  async credential => {
    const profile = tokens.verify<ProviderProfile>(tokenPurpose(provider), credential);
    if (!profile) throw new ApiError('denied', `${providerNames[provider]} rejected the credential`);
    return profile;
  };

/** Routes of a page that imitates the provider's account chooser. It can also simulate a failed sign-in. */
export function accountChooserRoutes(tokens: TokenSigner, appFolder: string): Hono<HttpEnv> {
  return new Hono<HttpEnv>()
    .get(`${endpoints.fakeProvider}:provider`, c => {
      const main = renderChooser(providerNames[parseProvider(c.req.param('provider'))]);
      return renderStandalonePage(c, { title: 'Choose an account', main }, appFolder);
    })
    .post(`${endpoints.fakeProvider}:provider`, async c => {
      const provider = parseProvider(c.req.param('provider'));
      const result = buildProviderResult(provider, new URLSearchParams(await readBody(c, 2000)), tokens);
      const main = html`
        <p id="result" data-result="${JSON.stringify(result)}">You can close this window.</p>
      `;
      return renderStandalonePage(
        c,
        { title: providerNames[provider], main, script: postResultScript },
        appFolder,
      );
    });
}

function parseProvider(name: string): Provider {
  if (!Object.hasOwn(providerNames, name)) throw new ApiError('not-found');
  return name as Provider;
}

function buildProviderResult(provider: Provider, form: URLSearchParams, tokens: TokenSigner): ProviderResult {
  const error = form.get('error');
  if (error || !form.get('email')) return { error: error === 'cancelled' ? 'cancelled' : 'failed' };
  const [email = '', givenName = '', familyName = ''] = ['email', 'givenName', 'familyName'].map(
    field => form.get(field)?.trim() ?? '',
  );
  // Apple sends the name only to the client, not in the token.
  const displayName = provider === 'apple' ? '' : `${givenName} ${familyName}`.trim();
  const profile: ProviderProfile = { subject: email.toLowerCase(), displayName, email };
  return {
    credential: tokens.sign(tokenPurpose(provider), profile, minutes(5)),
    givenName,
    familyName,
    email,
  };
}

/** Posts the result to any origin. That is safe because anyone who can open this page can choose any account. */
const postResultScript = `
  const providerResult = JSON.parse(document.getElementById('result').dataset.result);
  (window.opener ?? window.parent).postMessage({ providerResult }, '*');
  window.close();
`;

const renderChooser = (provider: string) => html`
  <p class="quiet">
    This page stands in for ${provider}: the shop has no account there yet. Any name will do.
  </p>
  <div class="card">${sampleUsers.map(renderSampleUser)}</div>
  <form class="card" method="post">
    <strong>Another account</strong>
    <label>
      First name
      <input name="givenName" required maxlength="60" />
    </label>
    <label>
      Last name
      <input name="familyName" maxlength="60" />
    </label>
    <label>
      E-mail
      <input name="email" type="email" required maxlength="200" />
    </label>
    <button class="main">Continue</button>
  </form>
  <form class="choices" method="post">
    <button name="error" value="cancelled">Cancel</button>
    <button name="error" value="failed">Let ${provider} refuse</button>
  </form>
`;

const renderSampleUser = ({ givenName, familyName, email }: (typeof sampleUsers)[number]) => html`
  <form method="post">
    <input type="hidden" name="givenName" value="${givenName}" />
    <input type="hidden" name="familyName" value="${familyName}" />
    <input type="hidden" name="email" value="${email}" />
    <button class="person">
      <span class="initial">${givenName.charAt(0)}</span>
      <span>
        <strong>${givenName} ${familyName}</strong>
        <span class="quiet">${email}</span>
      </span>
    </button>
  </form>
`;
