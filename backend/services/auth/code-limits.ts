import { toAllocation, toProvider } from '#backend/http/client-ip';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter, tryConsumeAll } from '../shared-rate-limiter.ts';
import { findUidByPhone } from './accounts.ts';
import { KnownClients } from './known-clients.ts';
import type { TokenSigner } from './tokens.ts';

/** How long a code is valid. */
export const CODE_LIFETIME_MS = minutes(10);

/** Limits the text messages to one number within the lifetime of a code. It counts the requests of all clients. */
const MAX_MESSAGES_PER_NUMBER = 5;
/**
 * The parts of the shop's codes that are kept for numbers that have an account, and for those of them that ask from a
 * network or device that they have signed in from. Strangers may know many customers' numbers.
 */
const RESERVED_FOR_ACCOUNTS = 0.2;
const RESERVED_FOR_KNOWN_CLIENTS = 0.1;
/** The part of the shop's codes that new clients of one IPv6 provider can use together. */
const MAX_PART_OF_PROVIDER = 0.7;

/**
 * Wrong codes a day from one address. One guess in a million is right, so a stranger with 90 addresses takes over
 * 90 × 30 × 365 / 1,000,000 = 0.99 accounts a year.
 */
const MAX_WRONG_CODES_PER_ADDRESS = 30;
/**
 * How many of them are kept for numbers that have signed in from the address, which strangers may share with customers.
 * Those whose device has signed in before do not depend on the address.
 */
const RESERVED_FOR_KNOWN_NUMBERS = 15;
/**
 * Wrong codes a day from one IPv6 provider, with which the owner of a large network would take over one account in three
 * years.
 */
const MAX_WRONG_CODES_PER_PROVIDER = 900;
/**
 * Wrong codes an hour for one number from all new clients together, with which thousands of addresses would guess right
 * once in 3,000 hours.
 */
const MAX_WRONG_CODES_PER_NUMBER = 300;

/** Codes per hour. Many devices can share one IP address. The shop's limit caps the SMS bill; a sandbox has none. */
export interface HourlyCodeLimits {
  perClientAndNumber: number;
  perIpAddress: number;
  perShop: number;
}

/** Who requested a code. */
export interface CodeRequester {
  phoneNo: string;
  /** A hash of the device if the number has signed in from it, otherwise of the address. Their wrong codes count together. */
  client: string;
  /** Whether the number has signed in from this device or network. */
  isKnown: boolean;
  deviceHash?: string;
  /** A hash of the IPv6 provider's network. */
  provider?: string;
}

/**
 * Shares the codes that the shop can send, and the wrong ones that it can accept, among those who ask. Strangers can
 * request codes for any number, so no limit that they can reach may keep its owner out.
 */
export class CodeLimits {
  private readonly store: DocumentStore;
  private readonly tokens: TokenSigner;
  private readonly perShop: number;
  private readonly knownClients: KnownClients;

  private readonly requestsPerClientAndNumber: SharedRateLimiter;
  private readonly requestsPerIpAddress: SharedRateLimiter;
  private readonly messagesPerNumber: SharedRateLimiter;
  private readonly messagesPerClient: SharedRateLimiter;
  private readonly messagesPerProvider: SharedRateLimiter;
  private readonly messagesPerShop: SharedRateLimiter;
  private readonly wrongCodesPerClient: SharedRateLimiter;
  private readonly wrongCodesPerKnownNumber: SharedRateLimiter;
  private readonly wrongCodesPerNumber: SharedRateLimiter;
  private readonly wrongCodesPerProvider: SharedRateLimiter;

  constructor(store: DocumentStore, tokens: TokenSigner, limits: HourlyCodeLimits) {
    const { perClientAndNumber, perIpAddress, perShop } = limits;
    this.store = store;
    this.tokens = tokens;
    this.perShop = perShop;
    this.knownClients = new KnownClients(tokens);

    const perHour = (name: string, limit: number) => new SharedRateLimiter(name, limit, minutes(60));
    this.requestsPerClientAndNumber = perHour('codesPerClientAndNumber', perClientAndNumber);
    this.requestsPerIpAddress = perHour('codesPerIpAddress', perIpAddress);
    this.messagesPerNumber = new SharedRateLimiter(
      'codeMessagesPerNumber',
      Math.max(MAX_MESSAGES_PER_NUMBER, perClientAndNumber),
      CODE_LIFETIME_MS,
    );
    this.messagesPerClient = perHour('codesPerAllocation', 2 * perIpAddress);
    this.messagesPerProvider = perHour('codesPerProvider', Math.ceil(perShop * MAX_PART_OF_PROVIDER));
    this.messagesPerShop = perHour('codesPerShop', perShop);

    const limitWrongCodes = (name: string, limit: number, hours: number) =>
      new SharedRateLimiter(name, perShop === Infinity ? Infinity : limit, minutes(hours * 60));
    this.wrongCodesPerClient = limitWrongCodes('wrongCodesPerAddress', MAX_WRONG_CODES_PER_ADDRESS, 24);
    this.wrongCodesPerKnownNumber = limitWrongCodes('wrongCodesPerKnownNumber', Infinity, 24);
    this.wrongCodesPerNumber = limitWrongCodes('wrongCodesPerNumber', MAX_WRONG_CODES_PER_NUMBER, 1);
    this.wrongCodesPerProvider = limitWrongCodes('wrongCodesPerProvider', MAX_WRONG_CODES_PER_PROVIDER, 24);
  }

  async identify(phoneNo: string, ipAddress: string, device?: string): Promise<CodeRequester> {
    const deviceHash = device && this.tokens.hash('device', `${phoneNo} ${device}`);
    const known = await this.knownClients.find(this.store, phoneNo, ipAddress, deviceHash);
    const provider = toProvider(ipAddress);
    return {
      phoneNo,
      client: known === 'device' ? deviceHash! : this.tokens.hash('address', toAllocation(ipAddress)),
      isKnown: known !== undefined,
      ...(deviceHash && { deviceHash }),
      ...(provider && { provider: this.tokens.hash('provider', provider) }),
    };
  }

  /** Counts a request for a code. Returns false if the client has made too many, or could not enter the code. */
  async tryRequest(requester: CodeRequester, ipAddress: string): Promise<boolean> {
    const { phoneNo, client, isKnown } = requester;
    return (
      (await this.canGuess(this.store, requester)) &&
      tryConsumeAll(this.store, [
        { limiter: this.requestsPerClientAndNumber, key: `${phoneNo} ${client}` },
        ...(isKnown ? [] : [{ limiter: this.requestsPerIpAddress, key: ipAddress }]),
      ])
    );
  }

  /** Counts a text message. Returns false if it must not be sent. */
  async tryMessage({ phoneNo, client, isKnown, provider }: CodeRequester): Promise<boolean> {
    const toNumber = { limiter: this.messagesPerNumber, key: phoneNo };
    if (this.perShop === Infinity) return tryConsumeAll(this.store, [toNumber]);
    const hasAccount = (await findUidByPhone(phoneNo, this.store)) !== undefined;
    const reservedPart = hasAccount ? RESERVED_FOR_KNOWN_CLIENTS : RESERVED_FOR_ACCOUNTS;
    const reserved = isKnown ? 0 : Math.floor(this.perShop * reservedPart);
    // Counted separately for the known numbers, which may share the address with a stranger.
    const visitor = { limiter: this.messagesPerClient, key: isKnown ? `known ${client}` : client };
    return tryConsumeAll(this.store, [
      toNumber,
      visitor,
      ...(isKnown || !provider ? [] : [{ limiter: this.messagesPerProvider, key: provider, visitor }]),
      { limiter: this.messagesPerShop, key: '', reserved, visitor },
    ]);
  }

  /** Whether the requester may enter a code, which could be a guess. */
  async canGuess(source: DocumentStore | Transaction, requester: CodeRequester): Promise<boolean> {
    const { phoneNo, client, isKnown, provider } = requester;
    const { wrongCodesPerClient, wrongCodesPerKnownNumber } = this;
    const hasCapacity = await wrongCodesPerClient.hasCapacity(source, client, 1 + RESERVED_FOR_KNOWN_NUMBERS);
    if (!isKnown) {
      const wrongCodes = await wrongCodesPerClient.countUsed(source, client);
      return (
        hasCapacity &&
        (await this.wrongCodesPerNumber.hasShare(source, phoneNo, wrongCodes)) &&
        (!provider || this.wrongCodesPerProvider.hasShare(source, provider, wrongCodes))
      );
    }
    const ownWrongCodes = await wrongCodesPerKnownNumber.countUsed(source, `${phoneNo} ${client}`);
    return hasCapacity || wrongCodesPerClient.hasShare(source, client, ownWrongCodes);
  }

  async countWrongCode(tx: Transaction, requester: CodeRequester): Promise<void> {
    const { phoneNo, client, isKnown, provider } = requester;
    await this.wrongCodesPerClient.tryConsume(tx, client);
    if (isKnown) return void (await this.wrongCodesPerKnownNumber.tryConsume(tx, `${phoneNo} ${client}`));
    await this.wrongCodesPerNumber.tryConsume(tx, phoneNo);
    if (provider) await this.wrongCodesPerProvider.tryConsume(tx, provider);
  }

  /**
   * Remembers from where the number has signed in. Its wrong codes were typing errors instead of guesses, and are not
   * held against the other customers at the address.
   */
  async recordSignIn(
    tx: Transaction,
    { phoneNo, client, deviceHash, provider, isKnown }: CodeRequester,
    wrongCodes: number,
    ipAddress: string,
  ): Promise<void> {
    await tx.delete(this.messagesPerNumber.pathOf(phoneNo));
    await this.wrongCodesPerClient.refund(tx, client, wrongCodes);
    await this.wrongCodesPerKnownNumber.refund(tx, `${phoneNo} ${client}`, wrongCodes);
    if (provider && !isKnown) await this.wrongCodesPerProvider.refund(tx, provider, wrongCodes);
    await this.knownClients.add(tx, phoneNo, ipAddress, deviceHash);
  }
}
