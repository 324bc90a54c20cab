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
import { tryCountCode } from './code-limits.ts';
import type { TokenSigner } from './tokens.ts';

/** How long a code is valid after each message with it. */
const CODE_LIFETIME_MS = minutes(10);
/** A used code stays valid this long, so that a user who retries after a lost response is not told it is wrong. */
const USED_CODE_GRACE_MS = minutes(1);
/** Wrong codes that each request allows. They are counted per request, so nobody can use up the attempts of another device. */
const MAX_ATTEMPTS = 5;

export interface SentCode {
  phoneNo: string;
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
  maxCodesPerHour: number;
}

/** Sends and verifies six-digit one-time codes that prove ownership of a phone number. */
export class OtpService {
  private readonly deps: OtpDependencies;

  constructor(deps: OtpDependencies) {
    this.deps = deps;
  }

  /** Sends a code and returns the verification id that must be submitted with it. */
  async send(phoneNo: string, ipAddress: string, isKnownDevice: boolean): Promise<string> {
    if (!/^\+[1-9]\d{6,14}$/.test(phoneNo)) throw new ApiError('invalid', 'Invalid phone number');
    const { store, messages, storeName, allowedCountryCodes, maxCodesPerHour } = this.deps;
    if (!(await allowedCountryCodes()).some(prefix => phoneNo.startsWith(prefix)))
      throw new ApiError('invalid', 'Codes cannot be sent to this country');
    if (!(await tryCountCode(store, maxCodesPerHour, { phoneNo, ipAddress, isKnownDevice })))
      throw new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);

    const verificationId = randomBytes(24).toString('base64url');
    const salt = await store.transaction(async tx => {
      await deleteExpiredCodes(tx);
      const chosen = await chooseCode(tx, phoneNo);
      await tx.set(this.codePath(verificationId), {
        phoneNo,
        ...chosen,
        triesLeft: MAX_ATTEMPTS,
        endsAt: new Date(tx.now.getTime() + CODE_LIFETIME_MS),
      });
      return chosen.salt;
    });
    const uid = await findUidByPhone(phoneNo, store);
    const label = ['AUTH_SERVICE', 'sign_in_code'] as const;
    const template = await (uid ? translateFor(uid, ...label, store) : translate(...label, store));
    const name = await storeName();
    await messages.send(
      phoneNo,
      template.replace('{{code}}', this.computeCode(salt)).replace('{{store}}', () => name),
    );
    return verificationId;
  }

  /** Verifies a code and returns the phone number it was sent to. Throws if it is wrong, expired or locked. */
  async redeem(verificationId: string, code: string): Promise<string> {
    const { store } = this.deps;
    const path = this.codePath(verificationId);
    // Checked without the write lock first, so that a flood of guesses does not delay the writes of others.
    requireUsable(await store.read(path));
    const phoneNo = await store.transaction(async tx => {
      const sent = requireUsable(await tx.read(path));
      if (!isSameSecret(code, this.computeCode(sent.salt))) {
        await tx.update(path, { triesLeft: sent.triesLeft - 1 });
        return undefined;
      }
      const graceEnd = new Date(Math.min(sent.endsAt.getTime(), tx.now.getTime() + USED_CODE_GRACE_MS));
      await tx.update(path, { endsAt: graceEnd, isUsed: true });
      // The same code must not work for anybody else.
      for (const { id } of await tx.list('oneTimeCodes', { where: [['salt', '==', sent.salt]] }))
        if (path !== `oneTimeCodes/${id}`) await tx.delete(`oneTimeCodes/${id}`);
      return sent.phoneNo;
    });
    // Thrown outside the transaction, which would otherwise roll back the attempt counter.
    if (!phoneNo) throw new ApiError('invalid', 'The code does not match');
    return phoneNo;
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
 * Strangers can request messages too, which reach the owner in any order. So a code that is on its way is sent again
 * instead of another one, and the owner can enter any of them.
 */
async function chooseCode(tx: Transaction, phoneNo: string): Promise<Pick<SentCode, 'salt' | 'createdAt'>> {
  const sent = await tx.list('oneTimeCodes', { where: [['phoneNo', '==', phoneNo]] });
  // A code that was created while the clock was ahead is not younger.
  const latest = sent.find(
    ({ isUsed, createdAt }) => !isUsed && Math.abs(Date.now() - createdAt.getTime()) < CODE_LIFETIME_MS,
  );
  return latest
    ? { salt: latest.salt, createdAt: latest.createdAt }
    : { salt: randomBytes(16).toString('base64url'), createdAt: tx.now };
}

/** Returns the code if it can still be entered. */
function requireUsable(sent: SentCode | undefined): SentCode {
  if (!sent || sent.endsAt.getTime() < Date.now()) throw new ApiError('invalid', 'The code has expired');
  // A distinct error, so that the user does not keep retyping a code that is correct.
  if (sent.triesLeft <= 0) throw new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);
  return sent;
}

async function deleteExpiredCodes(tx: Transaction): Promise<void> {
  const expired = await tx.list('oneTimeCodes', { where: [['endsAt', '<', tx.now]], limit: 20 });
  for (const { id } of expired) await tx.delete(`oneTimeCodes/${id}`);
}
