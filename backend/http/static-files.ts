import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { contentSecurityPolicy } from './headers.ts';
import type { HttpResponse, HttpRequest } from './route.ts';

const types: Record<string, string> = {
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

type Packing = 'br' | 'gzip';

function packingFor(understood: string): Packing | undefined {
  if (/\bbr\b/.test(understood)) return 'br';
  return /\bgzip\b/.test(understood) ? 'gzip' : undefined;
}

const brotli = (content: Buffer, quality: number) =>
  promisify(brotliCompress)(content, {
    params: { [constants.BROTLI_PARAM_QUALITY]: quality, [constants.BROTLI_PARAM_SIZE_HINT]: content.length },
  });

/** A file of the app in memory, and its packed forms once somebody has asked for them. */
class AppFile {
  readonly tag: string;
  readonly type: string;
  private readonly content: Buffer;
  private readonly packed: Partial<Record<Packing, Promise<Buffer>>> = {};

  constructor(content: Buffer, extension: string) {
    this.content = content;
    this.type = types[extension] ?? 'application/octet-stream';
    this.tag = `"${createHash('sha256').update(content).digest('base64url').slice(0, 22)}"`;
  }

  get packs(): boolean {
    return /^text|json|svg/.test(this.type) && this.content.length > 1000;
  }

  as(encoding: Packing | undefined): Buffer | Promise<Buffer> {
    if (!encoding) return this.content;
    if (encoding === 'gzip') return (this.packed.gzip ??= promisify(gzip)(this.content));
    return (this.packed.br ??= this.packWell());
  }

  /** Packing tightly takes seconds: the first ones to ask get a quick packing meanwhile. */
  private packWell(): Promise<Buffer> {
    void brotli(this.content, 11).then(tight => (this.packed.br = Promise.resolve(tight)));
    return brotli(this.content, 5);
  }
}

/** The built app: names with a hash in them are kept by browsers for ever, and every unknown path is a screen. */
export class StaticFiles {
  private readonly folder: string;
  private readonly kept = new Map<string, { changedAt: number; file: AppFile }>();

  constructor(folder: string) {
    this.folder = folder;
  }

  async serve({ path, headers }: HttpRequest): Promise<HttpResponse> {
    const wanted = path === '/' || !extname(path) ? '/index.html' : path;
    const file = await this.read(wanted);
    if (!file && wanted === '/index.html')
      return {
        status: 503,
        headers: { 'Content-Type': types['.txt'] },
        body: 'The app has not been built yet.\n',
      };
    if (!file) return { status: 404, headers: { 'Content-Type': types['.txt'] }, body: 'Not found\n' };

    const own = {
      'Cache-Control': cacheControl(wanted),
      ETag: file.tag,
      ...(wanted.endsWith('.html') && { 'Content-Security-Policy': contentSecurityPolicy }),
    };
    if (headers['if-none-match'] === file.tag) return { status: 304, headers: own };
    const encoding = file.packs ? packingFor(String(headers['accept-encoding'] ?? '')) : undefined;
    return {
      headers: { ...own, 'Content-Type': file.type, ...(encoding && { 'Content-Encoding': encoding }) },
      body: await file.as(encoding),
    };
  }

  /** A new build is noticed without a restart. */
  private async read(path: string): Promise<AppFile | undefined> {
    const place = join(this.folder, path);
    const found = await stat(place).catch(() => undefined);
    if (!found?.isFile()) return undefined;
    const kept = this.kept.get(path);
    if (kept?.changedAt === found.mtimeMs) return kept.file;
    const file = new AppFile(await readFile(place), extname(path));
    this.kept.set(path, { changedAt: found.mtimeMs, file });
    return file;
  }
}

function cacheControl(path: string): string {
  if (path.endsWith('.html')) return 'no-cache';
  const named = !path.startsWith('/assets/') && /-[\w-]{8}\.\w+$/.test(path);
  if (named) return 'public, max-age=31536000, immutable';
  // Texts belong to a release, and an old one lacks the new labels; a picture may well be a day old.
  return /\.(png|jpg|gif|webp|svg|ico)$/.test(path) ? 'public, max-age=86400' : 'no-cache';
}
