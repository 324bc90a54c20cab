import type { DocumentRef } from './path.ts';

/** A document that was written, as the live queries learn of it. */
export interface CommittedWrite extends DocumentRef {
  /** JSON text; undefined when it was deleted. */
  data: string | undefined;
  version: number;
}

export interface StoreEvents {
  /** After a transaction was kept, in this process or a neighbour. */
  written: [documents: readonly CommittedWrite[]];
  /** Neighbours may have written something that was not told. */
  missed: [];
  jobs: [];
}
