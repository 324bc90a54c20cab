import { toAllocation } from '#backend/http/client-ip';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type { TokenSigner } from './tokens.ts';

const MAX_NETWORKS = 5;
const LIFETIME_MS = 180 * 24 * 60 * 60_000;

/** The networks of one phone number, the latest first. */
export interface SignInNetworks {
  networks: readonly { hash: string; usedAt: Date }[];
}

/**
 * Remembers from which networks each phone number has signed in lately, such as its owner's home. Strangers can guess
 * and request codes only from other networks, so limits that they reach need not apply there. Keyed hashes keep the
 * database from revealing who was where.
 */
export class KnownNetworks {
  private readonly tokens: TokenSigner;

  constructor(tokens: TokenSigner) {
    this.tokens = tokens;
  }

  async includes(store: DocumentStore, phoneNo: string, ipAddress: string): Promise<boolean> {
    const hash = this.hashNetwork(phoneNo, ipAddress);
    return (await this.readRecent(store, phoneNo)).some(network => network.hash === hash);
  }

  async add(tx: Transaction, phoneNo: string, ipAddress: string): Promise<void> {
    const hash = this.hashNetwork(phoneNo, ipAddress);
    const others = (await this.readRecent(tx, phoneNo)).filter(network => network.hash !== hash);
    await tx.set(this.pathOf(phoneNo), {
      networks: [{ hash, usedAt: tx.now }, ...others].slice(0, MAX_NETWORKS),
    });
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
