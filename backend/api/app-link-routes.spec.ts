import { expect, it } from 'vitest';
import { appLinkRoutes, type MobileApp } from './app-link-routes.ts';

const app: MobileApp = {
  id: 'app.example.shop',
  appleTeamId: 'A1B2C3D4E5',
  androidCertificates: ['14:6D:E9'],
};
const get = async (name: string, changes: Partial<MobileApp> = {}) =>
  appLinkRoutes({ ...app, ...changes }).request(`/.well-known/${name}`);

it('confirms both apps, with the content type that the systems require', async () => {
  const responses = [await get('assetlinks.json'), await get('apple-app-site-association')];
  for (const { headers } of responses) expect(headers.get('Content-Type')).toMatch(/^application\/json/);
  const [android, apple] = await Promise.all(
    responses.map(async response => (await response.json()) as unknown),
  );
  expect(android).toMatchObject([
    { target: { package_name: 'app.example.shop', sha256_cert_fingerprints: ['14:6D:E9'] } },
  ]);
  expect(apple).toEqual({
    applinks: {
      details: [
        {
          appIDs: ['A1B2C3D4E5.app.example.shop'],
          components: [{ '/': '/product-details/*' }, { '/': '/invite/*' }],
        },
      ],
    },
  });
});

it.each([
  ['assetlinks.json', { androidCertificates: [] }],
  ['apple-app-site-association', { appleTeamId: '' }],
])('has no %s until the app is identified', async (name, changes) =>
  expect((await get(name, changes)).status).toBe(404),
);
