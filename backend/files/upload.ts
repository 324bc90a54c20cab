import type { StoredFile } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import type { Caller } from '../documents/caller.ts';
import type { Store } from '../documents/store.ts';
import { Turns } from '../turns.ts';
import type { Files } from './files.ts';
import { readPicture } from './picture.ts';
import type { UploadPlace } from './upload-place.ts';

const largestPicture = 12 * 1024 * 1024;

/** As the text of a data URL, which has four letters for three bytes. */
export const largestUpload = (largestPicture / 3) * 4 + 200;

/** Unpacked pictures are large, and a crowd of them at once would fill the memory. */
const turns = new Turns(2);

/** So would the uploads of one person who sends hundreds: all but a few wait in the network. */
const turnsOf = new Map<string, Turns>();
const mostOfOnePerson = 4;

export interface Upload {
  path: string;
  caller: Caller;
  /** Not asked for before it is clear that the caller may upload. */
  dataUrl(): Promise<string>;
}

export async function takeUpload(
  { path, caller, dataUrl }: Upload,
  places: readonly UploadPlace[],
  { files, store }: { files: Files; store: Store },
): Promise<StoredFile> {
  const place = places.find(place => place.idsIn(path));
  const ids = place?.idsIn(path) ?? [];
  if (!(await place?.may(caller, ids, store))) throw new Refused('denied', 'You may not put a file here');

  const kept = await inTurnOf(caller, async () => {
    const sent = await dataUrl();
    if (place?.takesAnyFile && !sent.startsWith('data:image/'))
      return [{ name: documentName(sent), content: contentOf(sent) }];
    const { url, mob, thumb } = await turns.take(() => readPicture(contentOf(sent)));
    return [url, mob, thumb];
  });
  const folder = path.slice(0, path.lastIndexOf('/'));
  const [url = '', mob = '', thumb = ''] = await files.keep(folder, kept);
  if (place?.follow) await store.transaction(async tx => place.follow?.({ url, mob, thumb }, ids, tx));
  return { url };
}

async function inTurnOf<Result>({ uid }: Caller, work: () => Promise<Result>): Promise<Result> {
  const own = turnsOf.get(uid) ?? new Turns(mostOfOnePerson);
  turnsOf.set(uid, own);
  try {
    return await own.take(work);
  } finally {
    if (own.areFree) turnsOf.delete(uid);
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
  if (!head) throw new Refused('invalid', 'A file is sent as a data URL');
  return Buffer.from(dataUrl.slice(head.length), 'base64');
}
