import { randomBytes } from 'node:crypto';
import { DEVICE_BLOCKED_MESSAGE } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type { SmsService } from '#backend/integrations/sms/sms-service';
import { isSameSecret } from '#backend/lib/is-same-secret';
import { minutes } from '#backend/lib/rate-limiter';
import { translate, translateFor } from '../translate.ts';
import { findUidByPhone } from './accounts.ts';
import { CODE_LIFETIME_MS, CodeLimits, type CodeRequester, type HourlyCodeLimits } from './code-limits.ts';
import type { TokenSigner } from './tokens.ts';

/** A used code stays valid this long, so that a user who retries after a lost response is not told it is wrong. */
const USED_CODE_GRACE_MS = minutes(1);
const MAX_ATTEMPTS = 5;

export interface SentCode extends CodeRequester {
  /** The code is its keyed hash, so that the same code can be sent again without storing it. */
  salt: string;
  createdAt: Date;
  triesLeft: number;
  endsAt: Date;
  isUsed?: true;
}

interface OtpDependencies {
  store: DocumentStore;
  messages: SmsService;
  tokens: TokenSigner;
  storeName(): Promise<string>;
  /** The calling codes, such as '+91', to which codes are sent. Others may be premium or satellite numbers. */
  allowedCountryCodes(): Promise<readonly string[]>;
  limits: HourlyCodeLimits;
}

/** Sends and verifies six-digit one-time codes that prove ownership of a phone number. */
export class OtpService {
  private readonly deps: OtpDependencies;
  private readonly limits: CodeLimits;

  constructor(deps: OtpDependencies) {
    this.deps = deps;
    this.limits = new CodeLimits(deps.store, deps.tokens, deps.limits);
  }

  /** Sends a new code and returns the verification id that must be submitted with it. */
  async send(phoneNo: string, ipAddress: string, device?: string): Promise<string> {
    if (!/^\+[1-9]\d{6,14}$/.test(phoneNo)) throw new ApiError('invalid', 'Invalid phone number');
    const { store, messages, storeName, allowedCountryCodes } = this.deps;
    if (!(await allowedCountryCodes()).some(prefix => phoneNo.startsWith(prefix)))
      throw new ApiError('invalid', 'Codes cannot be sent to this country');
    const requester = await this.limits.identify(phoneNo, ipAddress, device);
    if (!(await this.limits.tryRequest(requester, ipAddress)))
      throw new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);

    const sendsMessage = await this.limits.tryMessage(requester);
    const verificationId = randomBytes(24).toString('base64url');
    const sent = await store.transaction(async tx => {
      await deleteExpiredCodes(tx);
      const chosen = await this.chooseCode(tx, phoneNo, sendsMessage);
      if (!chosen) return undefined;
      const { salt, createdAt, endsAt } = chosen;
      const code = { ...requester, salt, createdAt, triesLeft: MAX_ATTEMPTS, endsAt };
      await tx.set(this.codePath(verificationId), code);
      return code;
    });
    if (!sent) throw new ApiError('too-many', 'The shop cannot send more codes now. Try again later.');
    if (!sendsMessage) return verificationId;
    const uid = await findUidByPhone(phoneNo, store);
    const label = ['AUTH_SERVICE', 'sign_in_code'] as const;
    const template = await (uid ? translateFor(uid, ...label, store) : translate(...label, store));
    const name = await storeName();
    await messages.send(
      phoneNo,
      template.replace('{{code}}', this.computeCode(sent.salt)).replace('{{store}}', () => name),
    );
    return verificationId;
  }

  /** Verifies a code and returns the phone number it was sent to. Throws if it is wrong, expired or locked. */
  async redeem(verificationId: string, code: string, ipAddress: string): Promise<string> {
    const { store } = this.deps;
    const path = this.codePath(verificationId);
    // Checked without the write lock first, so that a flood of guesses does not delay the writes of others.
    const found = await this.readCode(store, path);
    if (found instanceof ApiError) throw found;
    // Errors are returned, because throwing inside the transaction would roll back the attempt counter.
    const outcome = await store.transaction(async tx => {
      const sent = await this.readCode(tx, path);
      if (sent instanceof ApiError) return sent;
      if (!isSameSecret(code, this.computeCode(sent.salt))) {
        await tx.update(path, { triesLeft: sent.triesLeft - 1 });
        await this.limits.countWrongCode(tx, sent);
        return new ApiError('invalid', 'The code does not match');
      }
      const graceEnd = new Date(Math.min(sent.endsAt.getTime(), tx.now.getTime() + USED_CODE_GRACE_MS));
      await tx.update(path, { endsAt: graceEnd, isUsed: true, triesLeft: MAX_ATTEMPTS });
      let wrongCodes = MAX_ATTEMPTS - sent.triesLeft;
      // The same code must not work for anybody else, so the owner's next one needs a message again.
      for (const other of await tx.list('oneTimeCodes', { where: [['salt', '==', sent.salt]] })) {
        if (path === `oneTimeCodes/${other.id}`) continue;
        if (other.client === sent.client) wrongCodes += MAX_ATTEMPTS - other.triesLeft;
        await tx.delete(`oneTimeCodes/${other.id}`);
      }
      await this.limits.recordSignIn(tx, sent, wrongCodes, ipAddress);
      return sent.phoneNo;
    });
    if (outcome instanceof ApiError) throw outcome;
    return outcome;
  }

  /** Returns the code, or why it can no longer be entered. */
  private async readCode(
    source: DocumentStore | Transaction,
    path: `oneTimeCodes/${string}`,
  ): Promise<SentCode | ApiError> {
    const sent = await source.read(path);
    if (!sent || !isValid(sent)) return new ApiError('invalid', 'The code has expired');
    const canGuess = sent.triesLeft > 0 && (await this.limits.canGuess(source, sent));
    // A distinct error, so that the user does not keep retyping a code that is correct.
    return canGuess ? sent : new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);
  }

  /**
   * Strangers can request messages too, which reach the owner in any order. So a code that is on its way is sent again
   * instead of another one, and is also valid for a request that can send no message. Returns undefined if there is none.
   */
  private async chooseCode(
    tx: Transaction,
    phoneNo: string,
    sendsMessage: boolean,
  ): Promise<Pick<SentCode, 'salt' | 'createdAt' | 'endsAt'> | undefined> {
    const sent = await tx.list('oneTimeCodes', { where: [['phoneNo', '==', phoneNo]] });
    const [latest] = sent
      .filter(code => !code.isUsed && isValid(code))
      .sort((a, b) => b.endsAt.getTime() - a.endsAt.getTime());
    if (!sendsMessage) return latest;
    const endsAt = new Date(tx.now.getTime() + CODE_LIFETIME_MS);
    if (latest && tx.now.getTime() - latest.createdAt.getTime() < CODE_LIFETIME_MS)
      return { ...latest, endsAt };
    return { salt: randomBytes(16).toString('base64url'), createdAt: tx.now, endsAt };
  }

  private computeCode(salt: string): string {
    const number = Buffer.from(this.deps.tokens.hash('code', salt), 'base64url').readUIntBE(0, 6);
    return (number % 1_000_000).toString().padStart(6, '0');
  }

  private codePath(verificationId: string) {
    return `oneTimeCodes/${this.deps.tokens.hash('verification', verificationId)}` as const;
  }
}

/**
 * A code that would last much longer than others was created while the clock was ahead. One without `client` was sent by
 * an earlier release, just before the update.
 */
function isValid({ client, endsAt }: Partial<SentCode>): boolean {
  const remainingMs = (endsAt?.getTime() ?? 0) - Date.now();
  return client !== undefined && remainingMs > 0 && remainingMs < 2 * CODE_LIFETIME_MS;
}

async function deleteExpiredCodes(tx: Transaction): Promise<void> {
  const expired = await tx.list('oneTimeCodes', { where: [['endsAt', '<', tx.now]], limit: 20 });
  for (const { id } of expired) await tx.delete(`oneTimeCodes/${id}`);
}
