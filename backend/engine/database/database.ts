import { ApiError } from '#domain/cloud/api-error';

/** A database connection that runs statements in order. */
export interface SqlSession {
  /** jsonb columns are returned as JSON text. */
  query<Row = Record<string, unknown>>(sql: string, values?: readonly unknown[]): Promise<Row[]>;
}

/**
 * PostgreSQL as the store uses it, embedded in this process or on a server. Transactions run one at a time, even across
 * processes, so data that a transaction has read cannot change before it commits.
 */
export interface Database extends SqlSession {
  /** May run the callback again if the connection is lost before the commit. */
  transaction<Result>(work: (session: SqlSession) => Promise<Result>): Promise<Result>;
  /**
   * Reads from one unchanging state of the database, without delaying others. Absent for the embedded database, whose
   * single session all requests share.
   */
  snapshot?<Result>(work: (session: SqlSession) => Promise<Result>): Promise<Result>;
  /** Messaging between instances that share the database. Absent for the embedded database, which has one process. */
  readonly pubSub?: PubSub;
  close(): Promise<void>;
}

export interface PubSub {
  /** Delivers the payload when the session's transaction commits. At most 8,000 bytes. */
  publish(session: SqlSession, payload: string): Promise<void>;
  /** `onReconnect` is called after an interruption, during which notifications may have been lost. */
  listen(onMessage: (payload: string) => void, onReconnect: () => void): Promise<void>;
}

/** The database could not be reached for a while, so trying again at once is pointless. */
export class DatabaseUnavailableError extends ApiError {
  constructor(text: string, cause: unknown) {
    super('unavailable', text);
    this.cause = cause;
  }
}
