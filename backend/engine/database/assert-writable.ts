import type { Database } from './database.ts';

/**
 * Rejects if the database cannot write, because its disk is full, it is a read-only replica, or a transaction before
 * this one hangs. Spills a few hundred kilobytes into a temporary file, since a small update still fits on a full disk.
 */
export const assertWritable = (database: Pick<Database, 'transaction'>): Promise<void> =>
  database.transaction(async session => {
    await session.query(`set local work_mem = '64kB'`);
    await session.query('select txid_current(), count(*) from generate_series(1, 10000)');
  });
