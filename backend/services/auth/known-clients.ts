import { toAllocation } from '#backend/http/client-ip';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type { TokenSigner } from './tokens.ts';

const MAX_CLIENTS = 10;
const LIFETIME_MS = 180 * 24 * 60 * 60_000;

/** The networks and devices from which one phone number has signed in, the latest first. */
export interface SignInClients {
  networks: readonly { hash: string; usedAt: Date }[];
}

/**
 * Remembers from which networks and devices each phone number has signed in lately, such as its owner's home and phone.
 * Strangers can guess and request codes only from others, so limits that they reach need not apply there. Keyed hashes
 * keep the database from revealing who was where.
 */
export class KnownClients {
  private readonly tokens: TokenSigner;

  constructor(tokens: TokenSigner) {
    this.tokens = tokens;
  }

  /** Returns whether the number has signed in from the device, or only from its network, which strangers may share. */
  async find(
    source: DocumentStore | Transaction,
    phoneNo: string,
    ipAddress: string,
    deviceHash?: string,
  ): Promise<'device' | 'network' | undefined> {
    const known = new Set((await this.readRecent(source, phoneNo)).map(({ hash }) => hash));
    if (deviceHash && known.has(deviceHash)) return 'device';
    return known.has(this.hashNetwork(phoneNo, ipAddress)) ? 'network' : undefined;
  }

  async add(tx: Transaction, phoneNo: string, ipAddress: string, deviceHash?: string): Promise<void> {
    const hashes = [this.hashNetwork(phoneNo, ipAddress), ...(deviceHash ? [deviceHash] : [])];
    const others = (await this.readRecent(tx, phoneNo)).filter(({ hash }) => !hashes.includes(hash));
    const added = hashes.map(hash => ({ hash, usedAt: tx.now }));
    await tx.set(this.pathOf(phoneNo), { networks: [...added, ...others].slice(0, MAX_CLIENTS) });
  }

  private async readRecent(source: DocumentStore | Transaction, phoneNo: string) {
    const { networks } = (await source.read(this.pathOf(phoneNo))) ?? { networks: [] };
    return networks.filter(({ usedAt }) => Date.now() - usedAt.getTime() < LIFETIME_MS);
  }

  private hashNetwork(phoneNo: string, ipAddress: string): string {
    return this.tokens.hash('network', `${phoneNo} ${toAllocation(ipAddress)}`);
  }

  private pathOf(phoneNo: string) {
    return `signInNetworks/${this.tokens.hash('phone', phoneNo)}` as const;
  }
}
