import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { StartupError } from '#backend/lib/startup-error';

/**
 * Keeps a second process from the embedded database: each would see only its own rows, and lose them.
 *
 * The lock is SQLite's on a file of its own, because the system gives it back however the process ends. A lock that
 * expires would not do: during a long query nobody can renew it.
 */
export function lockFolder(folder: string): () => void {
  const lock = new DatabaseSync(join(folder, 'database.lock'));
  try {
    lock.exec('pragma busy_timeout = 0; begin exclusive');
  } catch {
    lock.close();
    throw new FolderLockedError(folder);
  }
  return () => lock.close();
}

export class FolderLockedError extends StartupError {
  constructor(folder: string) {
    super(
      `Another process has the data folder ${folder} open. End that one first, or give this one a folder of its own (DATA_DIR).`,
    );
  }
}
