/** A connection on which statements run one after the other. */
export interface Session {
  /** Columns of type jsonb arrive as text. */
  query<Row = Record<string, unknown>>(sql: string, values?: readonly unknown[]): Promise<Row[]>;
}

/**
 * What the store needs of PostgreSQL, embedded in this process or on a server. Transactions run one at a time, also
 * when several processes share the database: nothing that one has read can change under it.
 */
export interface Database extends Session {
  /** May run the work again when the connection was lost before the end. */
  transaction<Result>(work: (session: Session) => Promise<Result>): Promise<Result>;
  /** Other processes on the same database; the embedded one belongs to a single process. */
  readonly neighbours?: Neighbours;
  close(): Promise<void>;
}

export interface Neighbours {
  /** Reaches the others when the transaction of this session is kept. At most 8,000 bytes. */
  tell(session: Session, notice: string): Promise<void>;
  /** `missed` is called after an interruption, in which notices may have been lost. */
  listen(heard: (notice: string) => void, missed: () => void): Promise<void>;
}
