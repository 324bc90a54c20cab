import { pathPattern } from '#backend/engine/store/path';
import type { Caller } from '#backend/engine/access/caller';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type { ImageVariants } from './process-image.ts';

/** The URLs of the variants of an uploaded image. */
export type ImageUrls = Record<keyof ImageVariants, string>;

interface UploadRuleOptions {
  /** Accepts any file type. By default only images are accepted. */
  takesAnyFile?: true;
  /** `ids` are the values of the placeholders in the path pattern. */
  allow(caller: Caller, ids: readonly string[], store: DocumentStore): boolean | Promise<boolean>;
  /** Updates the documents that refer to the image. Runs before the upload's response is sent. */
  onUploaded?(image: ImageUrls, ids: readonly string[], tx: Transaction): Promise<void>;
}

export interface UploadRule extends UploadRuleOptions {
  pattern: string;
  matchPath(path: string): readonly string[] | undefined;
}

/** Defines who can upload to a path: `uploadRule('profile/{uid}/images/{name}', { allow: … })`. */
export const uploadRule = (pattern: string, options: UploadRuleOptions): UploadRule => ({
  pattern,
  matchPath: pathPattern(pattern),
  ...options,
});
