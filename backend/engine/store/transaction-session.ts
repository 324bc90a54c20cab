import type { SqlSession } from '../database/database.ts';

/** Everybody else's writes wait for a transaction: one that waits itself, for an outside service perhaps, is given up. */
const longestPause = 15_000;

/** The session of one transaction, which nobody can use after its end. */
export class TransactionSession implements SqlSession {
  isOpen = true;
  /** Rejects when nothing has been asked for too long. */
  readonly timedOut: Promise<never>;
  private readonly session: SqlSession;
  private timer!: NodeJS.Timeout;

  constructor(session: SqlSession) {
    this.session = session;
    this.timedOut = new Promise((_, giveUp) => {
      const why = new Error('A transaction has kept everybody waiting: slow work belongs into a job');
      this.timer = setTimeout(() => giveUp(why), longestPause);
    });
  }

  async query<Row>(sql: string, values?: readonly unknown[]): Promise<Row[]> {
    if (!this.isOpen) throw new Error('The transaction has ended: something in it was not waited for');
    this.timer.refresh();
    return this.session.query<Row>(sql, values);
  }

  end(): void {
    this.isOpen = false;
    clearTimeout(this.timer);
  }
}
