import { pathPattern } from '../documents/path.ts';
import type { Caller } from '../documents/caller.ts';
import type { Store } from '../documents/store.ts';
import type { Transaction } from '../documents/transaction.ts';
import type { Picture } from './picture.ts';

/** The addresses of a picture that was just kept. */
export type KeptPicture = Record<keyof Picture, string>;

interface Terms {
  /** Otherwise pictures alone. */
  takesAnyFile?: true;
  /** `ids` are what stands in the braces of the pattern. */
  may(caller: Caller, ids: readonly string[], store: Store): boolean | Promise<boolean>;
  /** What it means for the shop's records; done before the upload is answered. */
  follow?(picture: KeptPicture, ids: readonly string[], tx: Transaction): Promise<void>;
}

export interface UploadPlace extends Terms {
  idsIn(path: string): readonly string[] | undefined;
}

/** `uploadTo('profile/{uid}/images/{name}', { may: … })` */
export const uploadTo = (pattern: string, terms: Terms): UploadPlace => ({
  idsIn: pathPattern(pattern),
  ...terms,
});
