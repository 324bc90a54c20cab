import type { DocumentRef } from './path.ts';

/** A committed document write, as passed to live queries. */
export interface CommittedWrite extends DocumentRef {
  /** JSON text; undefined for a deleted document. */
  data: string | undefined;
  version: number;
}

export interface StoreEvents {
  /** A transaction committed, in this instance or another. */
  committed: [documents: readonly CommittedWrite[]];
  /** Notifications from other instances may have been lost. */
  missed: [];
  /** A committed transaction enqueued jobs. */
  jobs: [];
  /** It is night in the shop: the time for work that keeps users waiting. */
  night: [{ isFirstOfMonth: boolean }];
}
