import { randomBytes, randomInt, timingSafeEqual } from 'node:crypto';
import { DEVICE_BLOCKED_MESSAGE } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type { SmsService } from '#backend/integrations/sms/sms-service';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '../shared-rate-limiter.ts';
import type { TokenSigner } from './tokens.ts';

const CODE_LIFETIME_MS = minutes(10);
/** A used code stays valid this long, so that a user who retries after a lost response is not told it is wrong. */
const USED_CODE_GRACE_MS = minutes(1);
const MAX_ATTEMPTS = 5;

export interface SentCode {
  phoneNo: string;
  /** HMAC of the code and the verification id, so that a guess can be tested only by `redeem`. */
  hash: string;
  triesLeft: number;
  endsAt: Date;
}

interface OtpDependencies {
  store: DocumentStore;
  messages: SmsService;
  tokens: TokenSigner;
  storeName(): Promise<string>;
  /** The calling codes, such as '+91', to which codes are sent. Others may be premium or satellite numbers. */
  allowedCountryCodes(): Promise<readonly string[]>;
  /** Codes per hour. Many devices can share one IP address. The shop's limit caps the SMS bill. */
  limits: { perPhoneNumber: number; perIpAddress: number; perShop: number };
}

/** Sends and verifies six-digit one-time codes that prove ownership of a phone number. */
export class OtpService {
  private readonly deps: OtpDependencies;
  private readonly perPhoneNumber: SharedRateLimiter;
  private readonly perIpAddress: SharedRateLimiter;
  private readonly perShop: SharedRateLimiter;

  constructor(deps: OtpDependencies) {
    this.deps = deps;
    this.perPhoneNumber = new SharedRateLimiter(
      'codesPerPhoneNumber',
      deps.limits.perPhoneNumber,
      minutes(60),
    );
    this.perIpAddress = new SharedRateLimiter('codesPerIpAddress', deps.limits.perIpAddress, minutes(60));
    this.perShop = new SharedRateLimiter('codesPerShop', deps.limits.perShop, minutes(60));
  }

  /** Sends a new code and returns the verification id that must be submitted with it. */
  async send(phoneNo: string, ipAddress: string): Promise<string> {
    if (!/^\+[1-9]\d{6,14}$/.test(phoneNo)) throw new ApiError('invalid', 'Invalid phone number');
    const { store, messages, storeName, allowedCountryCodes } = this.deps;
    if (!(await allowedCountryCodes()).some(prefix => phoneNo.startsWith(prefix)))
      throw new ApiError('invalid', 'Codes cannot be sent to this country');
    // Check the IP address first. Otherwise one client could use up the quota of every phone number.
    if (
      !(await this.perIpAddress.tryConsume(store, ipAddress)) ||
      !(await this.perPhoneNumber.tryConsume(store, phoneNo))
    )
      throw new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);
    if (!(await this.perShop.tryConsume(store, '')))
      throw new ApiError('too-many', 'The shop cannot send more codes now. Try again later.');

    const code = randomInt(1_000_000).toString().padStart(6, '0');
    const verificationId = randomBytes(24).toString('base64url');
    const sent: Omit<SentCode, 'endsAt'> = {
      phoneNo,
      hash: this.hashCode(verificationId, code),
      triesLeft: MAX_ATTEMPTS,
    };
    await store.transaction(async tx => {
      await deleteExpiredCodes(tx);
      await tx.set(this.codePath(verificationId), {
        ...sent,
        endsAt: new Date(tx.now.getTime() + CODE_LIFETIME_MS),
      });
    });
    await messages.send(
      phoneNo,
      `${code} is your sign-in code for ${await storeName()}. Keep it to yourself.`,
    );
    return verificationId;
  }

  /** Verifies a code and returns the phone number it was sent to. Throws if it is wrong, expired or locked. */
  async redeem(verificationId: string, code: string): Promise<string> {
    // Errors are returned, because throwing inside the transaction would roll back the attempt counter.
    const outcome = await this.deps.store.transaction(async tx => {
      const path = this.codePath(verificationId);
      const sent = await tx.read(path);
      if (!sent || sent.endsAt <= tx.now) return new ApiError('invalid', 'The code has expired');
      // A distinct error, so that the user does not keep retyping a code that is correct.
      if (!sent.triesLeft) return new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);
      const isCorrect = timingSafeEqual(
        Buffer.from(sent.hash),
        Buffer.from(this.hashCode(verificationId, code)),
      );
      const graceEnd = new Date(Math.min(sent.endsAt.getTime(), tx.now.getTime() + USED_CODE_GRACE_MS));
      await tx.update(path, isCorrect ? { endsAt: graceEnd } : { triesLeft: sent.triesLeft - 1 });
      return isCorrect ? sent.phoneNo : new ApiError('invalid', 'The code does not match');
    });
    if (outcome instanceof ApiError) throw outcome;
    return outcome;
  }

  private hashCode(verificationId: string, code: string): string {
    return this.deps.tokens.hash('code', `${verificationId}:${code}`);
  }

  private codePath(verificationId: string) {
    return `oneTimeCodes/${this.deps.tokens.hash('verification', verificationId)}` as const;
  }
}

async function deleteExpiredCodes(tx: Transaction): Promise<void> {
  const expired = await tx.list('oneTimeCodes', { where: [['endsAt', '<', tx.now]], limit: 20 });
  for (const { id } of expired) await tx.delete(`oneTimeCodes/${id}`);
}
