import type { StoredFile } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { Caller } from '#backend/engine/access/caller';
import type { DocumentStore } from '#backend/engine/store/store';
import { logRepeatableEvent } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';
import { FairQueue } from '#backend/lib/fair-queue';
import { FairShare } from '#backend/lib/fair-share';
import { KeyedSemaphore } from '#backend/lib/keyed-semaphore';
import { SharedRateLimiter } from '../shared-rate-limiter.ts';
import type { FileStorage, NamedFile } from './file-storage.ts';
import { processImage, readImage } from './process-image.ts';
import type { UploadRule } from './upload-rule.ts';

const MAX_IMAGE_BYTES = 12 * 1024 * 1024;

/** The size as a data URL: base64 uses four characters for three bytes, plus the header. */
export const MAX_UPLOAD_BYTES = (MAX_IMAGE_BYTES / 3) * 4 + 200;

/**
 * One large image takes up to 400 MB of memory, so several at once could exhaust it. The use of the last minute counts, so
 * that those who upload one after the other do not delay the others.
 */
const images = new FairQueue({ concurrency: 1, perAccount: 1, useHalfLifeMs: 60_000 });

/** Limits concurrent uploads per user. The bodies of waiting uploads are not read yet. */
const uploadsPerUser = new KeyedSemaphore<string>(4);

const MEGABYTE = 1024 * 1024;

/** For the files that are being received, or wait until they are processed. */
const memory = new FairShare({ total: 384 * MEGABYTE, maxPerAccount: 4 * MAX_UPLOAD_BYTES });

const createDailyBudget = (megabytes: number) =>
  new SharedRateLimiter('uploadBytes', megabytes * MEGABYTE, minutes(24 * 60));

/** Counted in bytes as sent. Those who fill the catalog need more than customers. */
const defaultDailyBudget = createDailyBudget(100);
const dailyBudgets: Partial<Record<Caller['role'], SharedRateLimiter>> = {
  vendor: createDailyBudget(1000),
  manager: createDailyBudget(10_000),
  admin: createDailyBudget(10_000),
};

/** A small upload counts as this much, which limits the number of files too. */
const MIN_COUNTED_BYTES = MEGABYTE / 4;

interface Upload {
  path: string;
  caller: Caller;
  /** The size of the request body, if the client has announced it. */
  size?: number;
  /** Reads the request body. Called only after the upload has been authorized. */
  dataUrl(): Promise<string>;
}

export async function handleUpload(
  { path, caller, size = MAX_UPLOAD_BYTES, dataUrl }: Upload,
  rules: readonly UploadRule[],
  { files, store }: { files: FileStorage; store: DocumentStore },
): Promise<StoredFile> {
  const rule = rules.find(rule => rule.matchPath(path));
  const ids = rule?.matchPath(path) ?? [];
  if (!(await rule?.allow(caller, ids, store)))
    throw new ApiError('denied', 'Uploading to this path is not allowed');

  const folder = path.slice(0, path.lastIndexOf('/'));
  const [url = '', mob = '', thumb = ''] = await uploadsPerUser.run(caller.uid, async () => {
    const budget = dailyBudgets[caller.role] ?? defaultDailyBudget;
    // Checked before the body is read too, so that a user without budget causes no work.
    if (!(await budget.hasCapacity(store, caller.uid, MIN_COUNTED_BYTES))) rejectOverBudget(caller);
    await files.assertSpace(size);
    memory.add(caller.uid, size);
    try {
      if (memory.exceedsShare(caller.uid)) throw new ApiError('too-many', 'Too many uploads at once');
      const body = await dataUrl();
      if (!(await budget.tryConsume(store, caller.uid, Math.max(body.length, MIN_COUNTED_BYTES))))
        rejectOverBudget(caller);
      const isDocument = rule?.takesAnyFile && !body.startsWith('data:image/');
      const content = decodeDataUrl(body);
      return await files.save(
        folder,
        isDocument ? [{ name: documentName(body), content }] : await createVariants(content, caller),
      );
    } finally {
      memory.add(caller.uid, -size);
    }
  });
  if (rule?.onUploaded) await store.transaction(async tx => rule.onUploaded?.({ url, mob, thumb }, ids, tx));
  return { url };
}

async function createVariants(content: Buffer, { uid }: Caller): Promise<NamedFile[]> {
  const image = await readImage(content);
  const client = { account: uid, isStaff: false };
  const duration = `${Math.ceil(image.pixels / 1_000_000)} megapixels`;
  const { url, mob, thumb } = await images.run(duration, () => processImage(image), client);
  return [url, mob, thumb];
}

function rejectOverBudget({ uid }: Caller): never {
  const limit = 'The daily upload limit has been reached';
  logRepeatableEvent('limit exceeded', { limit, uid });
  throw new ApiError('too-many', limit);
}

const extensionsByMimeType: ReadonlyMap<string, string> = new Map([
  ['application/msword', 'doc'],
  ['application/pdf', 'pdf'],
  ['application/vnd.ms-excel', 'xls'],
  ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 'xlsx'],
  ['application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'docx'],
  ['text/csv', 'csv'],
  ['text/plain', 'txt'],
]);

const documentName = (dataUrl: string) =>
  `document.${extensionsByMimeType.get(/^data:([^;,]*)/.exec(dataUrl)?.[1] ?? '') ?? 'bin'}`;

function decodeDataUrl(dataUrl: string): Buffer {
  const header = /^data:[^,]{0,100};base64,/.exec(dataUrl)?.[0];
  if (!header) throw new ApiError('invalid', 'The file must be sent as a base64 data URL');
  return Buffer.from(dataUrl.slice(header.length), 'base64');
}
