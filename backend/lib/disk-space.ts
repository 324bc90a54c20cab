import { statfs } from 'node:fs/promises';

const MAX_RESERVE_BYTES = 1_000_000_000;

/**
 * Returns how much of a folder's disk is free, and how much has to stay free for the database: a shop on a full disk takes no
 * orders.
 */
export async function measureDisk(folder: string): Promise<{ free: number; reserve: number }> {
  const { bavail, blocks, bsize } = await statfs(folder);
  return { free: bavail * bsize, reserve: Math.min(MAX_RESERVE_BYTES, (blocks * bsize) / 20) };
}
