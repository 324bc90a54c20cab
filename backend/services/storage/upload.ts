import type { StoredFile } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { Caller } from '#backend/engine/access/caller';
import type { DocumentStore } from '#backend/engine/store/store';
import { Semaphore } from '#backend/lib/semaphore';
import type { FileStorage } from './file-storage.ts';
import { processImage } from './process-image.ts';
import type { UploadRule } from './upload-rule.ts';

const largestPicture = 12 * 1024 * 1024;

/** As the text of a data URL, which has four letters for three bytes. */
export const MAX_UPLOAD_BYTES = (largestPicture / 3) * 4 + 200;

/** Unpacked pictures are large, and a crowd of them at once would fill the memory. */
const turns = new Semaphore(2);

/** So would the uploads of one person who sends hundreds: all but a few wait in the network. */
const turnsOf = new Map<string, Semaphore>();
const mostOfOnePerson = 4;

export interface Upload {
  path: string;
  caller: Caller;
  /** Not asked for before it is clear that the caller may upload. */
  dataUrl(): Promise<string>;
}

export async function handleUpload(
  { path, caller, dataUrl }: Upload,
  places: readonly UploadRule[],
  { files, store }: { files: FileStorage; store: DocumentStore },
): Promise<StoredFile> {
  const place = places.find(place => place.idsIn(path));
  const ids = place?.idsIn(path) ?? [];
  if (!(await place?.allow(caller, ids, store))) throw new ApiError('denied', 'You may not put a file here');

  const kept = await inTurnOf(caller, async () => {
    const sent = await dataUrl();
    if (place?.takesAnyFile && !sent.startsWith('data:image/'))
      return [{ name: documentName(sent), content: contentOf(sent) }];
    const { url, mob, thumb } = await turns.run(() => processImage(contentOf(sent)));
    return [url, mob, thumb];
  });
  const folder = path.slice(0, path.lastIndexOf('/'));
  const [url = '', mob = '', thumb = ''] = await files.save(folder, kept);
  if (place?.onUploaded)
    await store.transaction(async tx => place.onUploaded?.({ url, mob, thumb }, ids, tx));
  return { url };
}

async function inTurnOf<Result>({ uid }: Caller, work: () => Promise<Result>): Promise<Result> {
  const own = turnsOf.get(uid) ?? new Semaphore(mostOfOnePerson);
  turnsOf.set(uid, own);
  try {
    return await own.run(work);
  } finally {
    if (own.isIdle) turnsOf.delete(uid);
  }
}

const endings: Readonly<Record<string, string>> = {
  'application/msword': 'doc',
  'application/pdf': 'pdf',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'text/csv': 'csv',
  'text/plain': 'txt',
};

const documentName = (dataUrl: string) =>
  `document.${endings[/^data:([^;,]*)/.exec(dataUrl)?.[1] ?? ''] ?? 'bin'}`;

function contentOf(dataUrl: string): Buffer {
  const head = /^data:[^,]{0,100};base64,/.exec(dataUrl)?.[0];
  if (!head) throw new ApiError('invalid', 'A file is sent as a data URL');
  return Buffer.from(dataUrl.slice(head.length), 'base64');
}
