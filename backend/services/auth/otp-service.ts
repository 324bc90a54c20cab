import { createHash, randomBytes, randomInt, timingSafeEqual } from 'node:crypto';
import { deviceBlocked } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type { SmsService } from '#backend/integrations/sms/sms-service';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';

const lifetime = minutes(10);
/** Of a code that was used: its answer may get lost, and whoever types it again must not be told that it is wrong. */
const afterlife = minutes(1);
const tries = 5;

interface SentCode {
  phoneNo: string;
  /** Of the code together with the verification id, which the shop does not keep: the record alone tells nothing. */
  hash: string;
  triesLeft: number;
  endsAt: Date;
}

interface Parts {
  store: DocumentStore;
  messages: SmsService;
  storeName(): Promise<string>;
  /** How many codes an hour. Many phones can share one address. */
  limits: { toNumber: number; fromAddress: number };
}

/** Codes of six digits that prove whose a phone number is. */
export class OtpService {
  private readonly parts: Parts;
  private readonly toNumber: RateLimiter;
  private readonly fromAddress: RateLimiter;

  constructor(parts: Parts) {
    this.parts = parts;
    this.toNumber = new RateLimiter(parts.limits.toNumber, minutes(60));
    this.fromAddress = new RateLimiter(parts.limits.fromAddress, minutes(60));
  }

  /** Sends a new code and returns the id that has to come back with it. `address` is where the request comes from. */
  async send(phoneNo: string, address: string): Promise<string> {
    if (!/^\+[1-9]\d{6,14}$/.test(phoneNo)) throw new ApiError('invalid', 'This is no phone number');
    // In this order: else one address could use up the codes of everybody's number.
    if (!this.fromAddress.tryConsume(address) || !this.toNumber.tryConsume(phoneNo))
      throw new ApiError('too-many', deviceBlocked);

    const code = randomInt(1_000_000).toString().padStart(6, '0');
    const verificationId = randomBytes(24).toString('base64url');
    const sent: Omit<SentCode, 'endsAt'> = { phoneNo, hash: hash(verificationId, code), triesLeft: tries };
    await this.parts.store.transaction(async tx => {
      await forgetEnded(tx);
      await tx.set(pathOf(verificationId), { ...sent, endsAt: new Date(tx.now.getTime() + lifetime) });
    });
    const { messages, storeName } = this.parts;
    await messages.send(
      phoneNo,
      `${code} is your sign-in code for ${await storeName()}. Keep it to yourself.`,
    );
    return verificationId;
  }

  /** The phone number that the code was sent to. */
  async redeem(verificationId: string, code: string): Promise<string> {
    // Thrown inside the transaction, a refusal would undo the count of the try.
    const outcome = await this.parts.store.transaction(async tx => {
      const path = pathOf(verificationId);
      const sent = await tx.read<SentCode>(path);
      if (!sent || sent.endsAt <= tx.now) return new ApiError('invalid', 'This code does not count any more');
      // Said in words of its own, else the person would go on comparing a code that has long been right.
      if (!sent.triesLeft) return new ApiError('too-many', deviceBlocked);
      const right = timingSafeEqual(Buffer.from(sent.hash), Buffer.from(hash(verificationId, code)));
      const end = new Date(Math.min(sent.endsAt.getTime(), tx.now.getTime() + afterlife));
      await tx.update(path, right ? { endsAt: end } : { triesLeft: sent.triesLeft - 1 });
      return right ? sent.phoneNo : new ApiError('invalid', 'The code does not match');
    });
    if (outcome instanceof ApiError) throw outcome;
    return outcome;
  }
}

const hash = (...parts: string[]) => createHash('sha256').update(parts.join(':')).digest('base64url');
const pathOf = (verificationId: string) => `oneTimeCodes/${hash(verificationId)}`;

async function forgetEnded(tx: Transaction): Promise<void> {
  const ended = await tx.list('oneTimeCodes', { where: [['endsAt', '<', tx.now]], limit: 20 });
  for (const { id } of ended) await tx.delete(`oneTimeCodes/${id}`);
}
