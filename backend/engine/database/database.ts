/** A connection on which statements run one after the other. */
export interface SqlSession {
  /** Columns of type jsonb arrive as text. */
  query<Row = Record<string, unknown>>(sql: string, values?: readonly unknown[]): Promise<Row[]>;
}

/**
 * What the store needs of PostgreSQL, embedded in this process or on a server. Transactions run one at a time, also
 * when several processes share the database: nothing that one has read can change under it.
 */
export interface Database extends SqlSession {
  /** May run the work again when the connection was lost before the end. */
  transaction<Result>(work: (session: SqlSession) => Promise<Result>): Promise<Result>;
  /** Other processes on the same database; the embedded one belongs to a single process. */
  readonly pubSub?: PubSub;
  close(): Promise<void>;
}

export interface PubSub {
  /** Reaches the others when the transaction of this session is kept. At most 8,000 bytes. */
  publish(session: SqlSession, notice: string): Promise<void>;
  /** `missed` is called after an interruption, in which notices may have been lost. */
  listen(heard: (notice: string) => void, missed: () => void): Promise<void>;
}
