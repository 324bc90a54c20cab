import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

const MAX_DEVICES = 10;
const LIFETIME_MS = 180 * 24 * 60 * 60_000;

/**
 * The devices from which one phone number has signed in, the latest first. Early records also have its networks. Keyed
 * hashes keep the database from revealing who was where.
 */
export interface SignInClients {
  networks: readonly { hash: string; usedAt: Date }[];
}

/** Whether the number has signed in from the device lately. */
export async function isKnownDevice(
  store: DocumentStore,
  ownerHash: string,
  deviceHash: string,
): Promise<boolean> {
  return (await readRecent(store, ownerHash)).some(({ hash }) => hash === deviceHash);
}

export async function addKnownDevice(tx: Transaction, ownerHash: string, deviceHash: string): Promise<void> {
  const others = (await readRecent(tx, ownerHash)).filter(({ hash }) => hash !== deviceHash);
  const networks = [{ hash: deviceHash, usedAt: tx.now }, ...others].slice(0, MAX_DEVICES);
  await tx.set(`signInNetworks/${ownerHash}`, { networks });
}

async function readRecent(source: DocumentStore | Transaction, ownerHash: string) {
  const { networks } = (await source.read(`signInNetworks/${ownerHash}`)) ?? { networks: [] };
  return networks.filter(({ usedAt }) => Date.now() - usedAt.getTime() < LIFETIME_MS);
}
