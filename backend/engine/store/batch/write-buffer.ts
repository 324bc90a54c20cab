import type { SqlSession } from '../../database/database.ts';
import type { CommittedWrite } from '../events.ts';
import type { DocumentRef } from '../path.ts';

/** A document write that has no version yet. */
export type BufferedWrite = Omit<CommittedWrite, 'version'>;

export interface BufferedJob {
  name: string;
  /** JSON text. */
  argument: string;
  /** Undefined if the job is due at once. */
  due?: Date;
}

/** Writes that have not been sent to the database yet. */
export class WriteBuffer {
  /** The last write to each path. */
  readonly documents = new Map<string, BufferedWrite>();
  readonly counters = new Map<string, number>();
  /** Idempotency keys. */
  readonly writeIds = new Set<string>();
  readonly jobs: BufferedJob[] = [];
  readonly completedJobIds = new Set<string>();

  append({ documents, counters, writeIds, jobs, completedJobIds }: WriteBuffer): void {
    for (const [path, write] of documents) this.documents.set(path, write);
    for (const [name, value] of counters) this.counters.set(name, value);
    for (const id of writeIds) this.writeIds.add(id);
    for (const job of jobs) this.jobs.push(job);
    for (const id of completedJobIds) this.completedJobIds.add(id);
  }

  /**
   * Sends the whole buffer in one statement. Returns the documents as stored: jsonb reorders fields, so equal
   * documents come back as equal strings.
   */
  async flush(session: SqlSession): Promise<CommittedWrite[]> {
    const { documents, counters, writeIds, jobs, completedJobIds } = this;
    if (!documents.size && !counters.size && !writeIds.size && !jobs.length && !completedJobIds.size)
      return [];
    const entries = [...documents.values()].map(
      ({ collection, id, data }) =>
        `{"collection":${JSON.stringify(collection)},"id":${JSON.stringify(id)},"data":${data ?? 'null'}}`,
    );
    const rows = await session.query<DocumentRef & { data: string | null; version: number }>(
      'select * from apply_writes($1, $2, $3, $4, $5)',
      [
        `[${entries.join()}]`,
        JSON.stringify(Object.fromEntries(counters)),
        JSON.stringify([...writeIds]),
        JSON.stringify(jobs),
        [...completedJobIds],
      ],
    );
    return rows.map(row => ({ ...row, data: row.data ?? undefined }));
  }
}
