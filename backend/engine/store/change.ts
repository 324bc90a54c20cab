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
  /** What stood in the braces of the pattern: for 'users/{uid}/addresses/{id}' the uid and the id. */
  ids: readonly string[];
}
