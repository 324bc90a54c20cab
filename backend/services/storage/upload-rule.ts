import { pathPattern } from '#backend/engine/store/path';
import type { Caller } from '#backend/engine/access/caller';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type { ImageVariants } from './process-image.ts';

/** The addresses of a picture that was just kept. */
export type ImageUrls = Record<keyof ImageVariants, string>;

interface Terms {
  /** Otherwise pictures alone. */
  takesAnyFile?: true;
  /** `ids` are what stands in the braces of the pattern. */
  allow(caller: Caller, ids: readonly string[], store: DocumentStore): boolean | Promise<boolean>;
  /** What it means for the shop's records; done before the upload is answered. */
  onUploaded?(picture: ImageUrls, ids: readonly string[], tx: Transaction): Promise<void>;
}

export interface UploadRule extends Terms {
  idsIn(path: string): readonly string[] | undefined;
}

/** `uploadTo('profile/{uid}/images/{name}', { may: … })` */
export const uploadRule = (pattern: string, terms: Terms): UploadRule => ({
  idsIn: pathPattern(pattern),
  ...terms,
});
