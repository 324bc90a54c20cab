import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { StartupError } from '#backend/lib/startup-error';

const SQLITE_BUSY = 5;

/**
 * Locks the data folder and returns the unlock function. Two processes on one embedded database would each see only
 * their own rows, and lose data.
 *
 * Uses a SQLite file lock, because the operating system releases it however the process exits. An expiring lease would
 * not work: a long query blocks the event loop, so the lease could not be renewed.
 */
export function lockFolder(folder: string): () => void {
  const lock = new DatabaseSync(join(folder, 'database.lock'));
  try {
    lock.exec('pragma busy_timeout = 0; begin exclusive');
  } catch (error) {
    lock.close();
    if ((error as { errcode?: number }).errcode === SQLITE_BUSY) throw new FolderLockedError(folder);
    throw new StartupError(`Cannot lock the data folder ${folder}: ${(error as Error).message}.`);
  }
  return () => lock.close();
}

export class FolderLockedError extends StartupError {
  constructor(folder: string) {
    super(
      `Another process has the data folder ${folder} open. Stop that process, or use a different folder (DATA_DIR).`,
    );
  }
}
