import { extname } from 'node:path';
import { Hono } from 'hono';
import { endpoints, type AppRelease } from '#domain/cloud/protocol';
import type { HttpEnv } from '#backend/http/request';
import { sendJson } from '#backend/http/response';
import { sendStaticFile, StaticFile } from '#backend/http/static-files';
import packageJson from '../../package.json' with { type: 'json' };
import { computeChecksum, readAppFiles } from './app-files.ts';

/** Offers the built app to the phone apps. A new build is offered after a restart, so that it is never half written. */
export function appReleaseRoutes(appFolder: string, backendUrl: string): Hono<HttpEnv> {
  const readRelease = async () => {
    const { id, files } = await readAppFiles(appFolder, backendUrl);
    const entries = [...files].map(
      ([href, content]) =>
        [href, { file: new StaticFile(content, extname(href)), checksum: computeChecksum(content) }] as const,
    );
    return { id, files: new Map(entries) };
  };
  let release: ReturnType<typeof readRelease> | undefined;
  const load = () => (release ??= readRelease());

  return new Hono<HttpEnv>()
    .get(endpoints.appRelease, async c =>
      sendJson(c, { id: (await load()).id, version: packageJson.version, backendUrl } satisfies AppRelease),
    )
    .get(`${endpoints.appRelease}/:id`, async c => {
      const { id, files } = await load();
      const found = files.get(c.req.query('href') ?? '');
      if (!found || c.req.param('id') !== id) return c.notFound();
      c.header('X-Checksum', found.checksum);
      return sendStaticFile(c, found.file, 'text/plain'); // not to be shown by a browser
    });
}
