import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { endpoints, type AppRelease } from '#domain/cloud/protocol';
import type { HttpEnv } from '#backend/http/request';
import { sendJson } from '#backend/http/response';
import packageJson from '../../package.json' with { type: 'json' };
import { computeChecksum, readAppFiles } from './app-files.ts';

/** Offers the built app to the phone apps. A new build is offered after a restart, so that it is never half written. */
export function appReleaseRoutes(appFolder: string, backendUrl: string): Hono<HttpEnv> {
  let release: ReturnType<typeof readAppFiles> | undefined;
  const load = () => (release ??= readAppFiles(appFolder, backendUrl));

  return new Hono<HttpEnv>()
    .get(endpoints.appRelease, async c =>
      sendJson(c, { id: (await load()).id, version: packageJson.version, backendUrl } satisfies AppRelease),
    )
    .get(`${endpoints.appRelease}/:id`, compress(), async c => {
      const { id, files } = await load();
      const content = files.get(c.req.query('href') ?? '');
      if (!content || c.req.param('id') !== id) return c.notFound();
      return c.body(content as Buffer<ArrayBuffer>, 200, {
        'Content-Type': 'text/plain', // not to be shown by a browser
        'X-Checksum': computeChecksum(content),
      });
    });
}
