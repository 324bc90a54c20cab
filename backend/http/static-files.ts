import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { Hono, type Context } from 'hono';
import { runForClient } from '#backend/lib/current-client';
import { Semaphore } from '#backend/lib/semaphore';
import { contentSecurityPolicy } from './headers.ts';
import { decodePath, type HttpEnv } from './request.ts';
import { sendBytes } from './response.ts';

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

type Encoding = 'br' | 'gzip';

function chooseEncoding(acceptEncoding = ''): Encoding | undefined {
  if (/\bbr\b/.test(acceptEncoding)) return 'br';
  return /\bgzip\b/.test(acceptEncoding) ? 'gzip' : undefined;
}

const brotli = (content: Buffer, quality: number) =>
  promisify(brotliCompress)(content, {
    params: { [constants.BROTLI_PARAM_QUALITY]: quality, [constants.BROTLI_PARAM_SIZE_HINT]: content.length },
  });

/** The best Brotli quality takes seconds for a large file, and would keep all threads of the process busy. */
const bestCompression = new Semaphore(1);

/** A static file held in memory. Its compressed variants are created on first request and cached. */
export class StaticFile {
  readonly etag: string;
  readonly contentType: string;
  /** Only for pages. */
  readonly securityPolicy: string | undefined;
  private readonly content: Buffer;
  private readonly compressed: Partial<Record<Encoding, Promise<Buffer>>> = {};

  constructor(content: Buffer, extension: string) {
    this.content = content;
    this.contentType = CONTENT_TYPES[extension] ?? 'application/octet-stream';
    this.securityPolicy = extension === '.html' ? contentSecurityPolicy(String(content)) : undefined;
    this.etag = `"${createHash('sha256').update(content).digest('base64url').slice(0, 22)}"`;
  }

  get isCompressible(): boolean {
    return /^text|json|svg/.test(this.contentType) && this.content.length > 1000;
  }

  encode(encoding: Encoding | undefined): Buffer | Promise<Buffer> {
    if (!encoding) return this.content;
    if (encoding === 'gzip') return (this.compressed.gzip ??= promisify(gzip)(this.content));
    return (this.compressed.br ??= this.compressWithBrotli());
  }

  /** Serves a faster, larger variant until the best one is ready. */
  private compressWithBrotli(): Promise<Buffer> {
    void bestCompression
      .run(() => brotli(this.content, 11))
      .then(smallest => (this.compressed.br = Promise.resolve(smallest)));
    return brotli(this.content, 5);
  }
}

/** Sends the file, compressed if the client accepts that, unless the client has it already. */
export async function sendStaticFile(
  c: Context,
  file: StaticFile,
  contentType = file.contentType,
): Promise<Response> {
  c.header('ETag', file.etag);
  c.header('Vary', 'Accept-Encoding');
  if (c.req.header('If-None-Match') === file.etag) return c.body(null, 304);

  const encoding = file.isCompressible ? chooseEncoding(c.req.header('Accept-Encoding')) : undefined;
  const content = await file.encode(encoding);
  c.header('Content-Encoding', encoding);
  return sendBytes(c, content, contentType);
}

interface StaticFiles {
  folder: string;
  /** Files from elsewhere that replace those of the folder, by their path in it. */
  replacements?: ReadonlyMap<string, string>;
  /** Returns the title of index.html. */
  title?: () => Promise<string>;
}

export function setTitle(page: string, title: string): string {
  const escaped = title.replace(/[&<]/g, character => `&#${character.charCodeAt(0)};`);
  return page.replace(/(?<=<title>).*?(?=<\/title>)/s, () => escaped);
}

/** Caches the files of a folder. A file is reloaded when it changes, so a new build needs no restart. */
class StaticFileCache {
  private readonly files: StaticFiles;
  private readonly entries = new Map<string, { modifiedAt: number; title?: string; file: StaticFile }>();

  constructor(files: StaticFiles) {
    this.files = files;
  }

  async read(path: string): Promise<StaticFile | undefined> {
    const { folder, replacements } = this.files;
    const filePath = replacements?.get(path.slice(1)) ?? join(folder, path);
    const stats = await stat(filePath).catch(() => undefined);
    if (!stats?.isFile()) return undefined;
    // Everybody waits for the same title, which must not take the turn of an attacker who asks first.
    const loadTitle = () => runForClient(undefined, () => this.files.title?.());
    const title = filePath === join(folder, 'index.html') ? await loadTitle() : undefined;
    // Not by `path`, which may have any number of slashes.
    const cached = this.entries.get(filePath);
    if (cached?.modifiedAt === stats.mtimeMs && cached.title === title) return cached.file;
    const content = await readFile(filePath);
    const file = new StaticFile(
      title === undefined ? content : Buffer.from(setTitle(String(content), title)),
      extname(path),
    );
    this.entries.set(filePath, { modifiedAt: stats.mtimeMs, title, file });
    return file;
  }
}

/**
 * Serves the built app. A path without a file extension is a client-side route and gets index.html.
 * Matches every GET request, so it has to be mounted last.
 */
export function staticFileRoutes(files: StaticFiles): Hono<HttpEnv> {
  const cache = new StaticFileCache(files);
  return new Hono<HttpEnv>().get('*', async c => {
    const requestedPath = decodePath(c);
    const path = extname(requestedPath) ? requestedPath : '/index.html';
    const file = await cache.read(path);
    if (!file && path === '/index.html') return c.text('The app has not been built yet.\n', 503);
    if (!file) return c.text('Not found\n', 404);

    c.header('Cache-Control', getCacheControl(path));
    if (file.securityPolicy) c.header('Content-Security-Policy', file.securityPolicy);
    return sendStaticFile(c, file);
  });
}

function getCacheControl(path: string): string {
  if (path.endsWith('.html')) return 'no-cache';
  const hasContentHash = !path.startsWith('/assets/') && /-[\w-]{8}\.\w+$/.test(path);
  if (hasContentHash) return 'public, max-age=31536000, immutable';
  // Stale translation files would lack a new release's labels, whereas a day-old image is harmless.
  return /\.(png|jpg|gif|webp|svg|ico)$/.test(path) ? 'public, max-age=86400' : 'no-cache';
}
