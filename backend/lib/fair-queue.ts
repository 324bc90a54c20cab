import { currentClient } from './current-client.ts';

/** An account may owe this much rest before it has to take it, so that one long list does not delay its next page. */
const MAX_OWED_REST_MS = 2000;
/** Tasks can take long for other reasons too, such as a database that restarts. Nobody waits much longer for that. */
const MAX_REST_MS = 5000;

/** Keeps the choice of the next task fast, however many are waiting. More than the connections that an address may have. */
const MAX_COMPARED = 250;

const MAX_KINDS = 1000;
const MAX_KIND_LENGTH = 5000;

interface Waiter {
  kind: string;
  start(): void;
}

interface Account {
  running: number;
  waiting: Waiter[];
}

interface FairQueueOptions {
  /** How many tasks run at once. */
  concurrency?: number;
  /** How many of them can belong to one account. The server's own work is not limited. */
  perAccount: number;
  /** A task that takes longer delays others noticeably. Only the time beyond this has to be made up for. */
  shortTaskMs?: number;
  /** After a long task, how many times as long the account leaves the queue to others. */
  restFactor?: number;
  /** In milliseconds. Measures how long a task takes. */
  clock?: () => number;
}

/** The time that this thread has worked. Unlike the time of day, it does not depend on how busy the machine is. */
export const threadClock = (): number => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};

/**
 * A semaphore whose accounts take turns, so that one that asks for much hardly delays the others. Many people can share
 * an account, because it can be a network address: within an account, the tasks that are usually short go first.
 */
export class FairQueue {
  private readonly options: Required<FairQueueOptions>;
  private running = 0;
  /** The accounts with tasks. The one whose turn was longest ago comes first. */
  private readonly accounts = new Map<string, Account>();
  /** When each account that ran long tasks has made up for them. */
  private readonly restsUntil = new Map<string, number>();
  /** How long the tasks of each kind took recently. */
  private readonly durations = new Map<string, number>();
  private timer?: NodeJS.Timeout;

  constructor(options: FairQueueOptions) {
    this.options = {
      concurrency: Infinity,
      shortTaskMs: 10,
      restFactor: 0,
      clock: () => performance.now(),
      ...options,
    };
  }

  /** `kind` tells how long the task will probably take, as an SQL statement does. Without a client, the task is the server's. */
  async run<Result>(kind: string, task: () => Promise<Result>, client = currentClient()): Promise<Result> {
    const key = client?.account ?? '';
    const account = this.accounts.get(key) ?? { running: 0, waiting: [] };
    this.accounts.set(key, account);
    await new Promise<void>(start => {
      account.waiting.push({ kind, start });
      this.startNext();
    });
    const startedAt = this.options.clock();
    try {
      return await task();
    } finally {
      this.running--;
      account.running--;
      if (!account.running && !account.waiting.length) this.accounts.delete(key);
      const duration = this.options.clock() - startedAt;
      this.recordDuration(kind, duration);
      if (client && !client.isStaff) this.demandRest(key, duration);
      this.startNext();
    }
  }

  private startNext(): void {
    const { concurrency, perAccount } = this.options;
    const now = performance.now();
    let nextRestEnd = Infinity;
    for (const [key, account] of this.accounts) {
      if (this.running >= concurrency) return;
      if (!account.waiting.length || (key && account.running >= perAccount)) continue;
      // The server's own tasks depend on each other, so they keep their order.
      const next = key ? this.findShortest(account.waiting) : 0;
      const restEnd = (this.restsUntil.get(key) ?? 0) - MAX_OWED_REST_MS;
      if (restEnd > now && this.estimateMs(account.waiting[next]!) > this.options.shortTaskMs) {
        nextRestEnd = Math.min(nextRestEnd, restEnd);
        continue;
      }
      // To the end of the line. The loop gets there again if there is room for more tasks.
      this.accounts.delete(key);
      this.accounts.set(key, account);
      this.running++;
      account.running++;
      account.waiting.splice(next, 1)[0]!.start();
    }
    if (nextRestEnd === Infinity) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.startNext(), nextRestEnd - now + 1);
  }

  /** An unknown task may be long. */
  private estimateMs({ kind }: Waiter): number {
    return this.durations.get(kind) ?? this.options.shortTaskMs + 1;
  }

  private findShortest(waiting: readonly Waiter[]): number {
    const estimates = waiting.slice(0, MAX_COMPARED).map(waiter => this.estimateMs(waiter));
    return estimates.indexOf(Math.min(...estimates));
  }

  /** Remembers slow runs for a while, so that many fast ones cannot hide them. */
  private recordDuration(kind: string, duration: number): void {
    if (kind.length > MAX_KIND_LENGTH) return;
    const before = this.durations.get(kind) ?? 0;
    this.durations.delete(kind);
    this.durations.set(kind, Math.max(duration, before * 0.9));
    if (this.durations.size > MAX_KINDS) this.durations.delete(this.durations.keys().next().value!);
  }

  private demandRest(key: string, duration: number): void {
    const { shortTaskMs, restFactor } = this.options;
    const rest = (duration - shortTaskMs) * restFactor;
    if (rest <= 0) return;
    const now = performance.now();
    for (const [other, end] of this.restsUntil) {
      if (end > now) break;
      this.restsUntil.delete(other);
    }
    const restsUntil = Math.min(Math.max(now, this.restsUntil.get(key) ?? 0) + rest, now + MAX_REST_MS);
    this.restsUntil.delete(key);
    this.restsUntil.set(key, restsUntil);
  }
}
