import { Hono } from 'hono';
import { deepLinkPaths } from '#domain/links/deep-link';
import type { HttpEnv } from '#backend/http/request';

/** The values of mobile/app.json that identify the phone apps. */
export interface MobileApp {
  id: string;
  appleTeamId: string;
  /** SHA-256 fingerprints of the certificates that sign the Android app. */
  androidCertificates: readonly string[];
}

/** Confirms to Android and iOS that links to this server may open the shop's apps. */
export function appLinkRoutes({ id, appleTeamId, androidCertificates }: MobileApp): Hono<HttpEnv> {
  const files = {
    'assetlinks.json': androidCertificates.length && [
      {
        relation: ['delegate_permission/common.handle_all_urls'],
        target: {
          namespace: 'android_app',
          package_name: id,
          sha256_cert_fingerprints: androidCertificates,
        },
      },
    ],
    'apple-app-site-association': appleTeamId && {
      applinks: {
        details: [
          { appIDs: [`${appleTeamId}.${id}`], components: deepLinkPaths.map(path => ({ '/': `${path}*` })) },
        ],
      },
    },
  };
  const routes = new Hono<HttpEnv>();
  for (const [name, content] of Object.entries(files))
    routes.get(`/.well-known/${name}`, c => (content ? c.json(content) : c.notFound()));
  return routes;
}
