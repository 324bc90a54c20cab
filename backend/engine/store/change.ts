/** One write to one document, as rules and triggers see it. */
export type Change<T> = Created<T> | Updated<T> | Deleted<T>;

export interface Created<T> extends Changed {
  before: undefined;
  after: T;
}

export interface Updated<T> extends Changed {
  before: T;
  after: T;
}

export interface Deleted<T> extends Changed {
  before: T;
  after: undefined;
}

interface Changed {
  path: string;
  /** The values of the pattern's placeholders: [uid, id] for 'users/{uid}/addresses/{id}'. */
  ids: readonly string[];
  /**
   * For access rules: the fields that the caller wrote but cannot read. They count as changed even if they have the
   * stored value, or a caller could test guesses by seeing which writes are accepted.
   */
  blindFields?: Set<string>;
}
