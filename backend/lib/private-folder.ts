import { chmodSync, mkdirSync, statSync } from 'node:fs';

const OTHER_USERS = 0o007;

/** Creates the folder for its owner alone. An existing one keeps its group's access, which backups may rely on. */
export function createPrivateFolder(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const { mode, uid } = statSync(folder);
  if (mode & OTHER_USERS && uid === process.getuid?.()) chmodSync(folder, mode & ~OTHER_USERS);
}
