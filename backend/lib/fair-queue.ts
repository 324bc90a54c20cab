import { currentClient } from './current-client.ts';

/** An account may owe this much rest before it has to take it, so that one long list does not delay its next page. */
const MAX_OWED_REST_MS = 2000;
/** Tasks can take long for other reasons too, such as a database that restarts. Nobody waits much longer for that. */
const MAX_REST_MS = 5000;

/** Keeps the choice of the next task fast, however many are waiting. More than the connections that an address may have. */
const MAX_COMPARED = 250;

/** Updates let requests go first, unless these are of an account that has just used more time than this. */
const UPDATE_HANDICAP_MS = 50;

/** Every so many tasks, the account that has waited longest comes first, so that nobody waits forever. */
const OLDEST_REQUEST_INTERVAL = 8;
const OLDEST_UPDATE_INTERVAL = 9;
/** The same for the tasks of one account, of which the shortest otherwise comes first. */
const OLDEST_TASK_INTERVAL = 8;
/**
 * The server's own work, such as the commits of everybody's writes, gets at least one of so many turns. With more of them, each
 * commit would contain fewer orders, which takes longer in total.
 */
const OWN_TURN_INTERVAL = 12;

/**
 * How much the time with tasks in the queue counts, compared with the time that they take. People pause between their
 * requests, so they go before a hundred addresses that never do, even if each of these gets only a hundredth of the time.
 */
const DEMAND_WEIGHT = 0.25;

const MAX_KINDS = 1000;
const MAX_KIND_LENGTH = 5000;

interface Waiter {
  kind: string;
  /** `isBusy` tells whether its account hardly pauses. */
  start(isBusy: boolean): void;
}

interface Account {
  key: string;
  isBackground: boolean;
  /** Neither staff nor the server itself has to pause after a long task. */
  mustRest: boolean;
  running: number;
  waiting: Waiter[];
  /** Since when it has always had tasks in the queue, and how much its earlier ones counted then. */
  since: number;
  earlierDemand: number;
  /** When its last task ended. The wait for the next one does not count yet, or those who have to wait would fall back. */
  lastEnd: number;
  /** How many tasks it has started since its last pause. */
  turnCount: number;
  /** The position of its next task in `waiting`, once that has been chosen. */
  next?: number;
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
  /** After a task that takes longer than this, those like it wait for `sharedRestFactor` times as long, for all users. */
  veryLongTaskMs?: number;
  sharedRestFactor?: number;
  /** The time that an account has used counts half as much after this long. */
  useHalfLifeMs?: number;
  /** In milliseconds. Measures how long a task takes. */
  clock?: () => number;
}

/** The time that this thread has worked. Unlike the time of day, it does not depend on how busy the machine is. */
export const threadClock = (): number => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};

/**
 * A semaphore that starts with the account that will have used the least time, so that neither one that asks for much nor
 * a hundred of them delay the others much. Many people can share an account, because it can be a network address: within
 * an account, the tasks that are usually short go first.
 */
export class FairQueue {
  private readonly options: Required<FairQueueOptions>;
  private running = 0;
  private runningInBackground = 0;
  /** Accounts that hardly pause can together run a third of the tasks. */
  private runningForBusy = 0;
  /** The accounts with tasks. The one whose turn was longest ago comes first. */
  private readonly accounts = new Map<string, Account>();
  /** Those that update live queries. They are apart, because one write can cause thousands of updates. */
  private readonly backgroundAccounts = new Map<string, Account>();
  private turnCount = 0;
  private lastOwnTurn = 0;
  /** How much time each account has used recently, and for how long it had tasks in the queue. The latest one comes last. */
  private readonly recentUse = new Map<string, { ms: number; demand: number; at: number }>();
  /** When each account that ran long tasks has made up for them. */
  private readonly restsUntil = new Map<string, number>();
  private veryLongTasksRestUntil = 0;
  /** How long the tasks of each kind took recently. */
  private readonly durations = new Map<string, number>();
  private timer?: NodeJS.Timeout;

  constructor(options: FairQueueOptions) {
    this.options = {
      concurrency: Infinity,
      shortTaskMs: 10,
      restFactor: 0,
      veryLongTaskMs: Infinity,
      sharedRestFactor: 2,
      useHalfLifeMs: 1000,
      clock: () => performance.now(),
      ...options,
    };
  }

  /** `kind` tells how long the task will probably take, as an SQL statement does. Without a client, the task is the server's. */
  async run<Result>(kind: string, task: () => Promise<Result>, client = currentClient()): Promise<Result> {
    const key = client?.account ?? '';
    const accounts = client?.isBackground ? this.backgroundAccounts : this.accounts;
    const since = performance.now();
    const account = accounts.get(key) ?? {
      key,
      isBackground: client?.isBackground ?? false,
      mustRest: !!client && !client.isStaff,
      running: 0,
      waiting: [],
      turnCount: 0,
      since,
      lastEnd: since,
      earlierDemand: this.getRecentUse(key, since).demand,
    };
    accounts.set(key, account);
    const isBusy = await new Promise<boolean>(start => {
      account.waiting.push({ kind, start });
      account.next = undefined;
      this.startNext();
    });
    const startedAt = this.options.clock();
    try {
      return await task();
    } finally {
      if (isBusy) this.runningForBusy--;
      this.running--;
      account.running--;
      if (account.isBackground) this.runningInBackground--;
      if (!account.running && !account.waiting.length) accounts.delete(key);
      const duration = this.options.clock() - startedAt;
      this.recordDuration(kind, duration);
      this.recordUse(account, duration);
      if (account.mustRest) this.demandRest(account, duration);
      this.startNext();
    }
  }

  private startNext(): void {
    while (this.running < this.options.concurrency) {
      const account = this.findNextAccount();
      if (!account) return;
      const { key, isBackground, waiting, next = 0 } = account;
      // To the end of the line.
      const accounts = isBackground ? this.backgroundAccounts : this.accounts;
      accounts.delete(key);
      accounts.set(key, account);
      this.turnCount++;
      if (!key) this.lastOwnTurn = this.turnCount;
      this.running++;
      account.running++;
      account.turnCount++;
      if (isBackground) this.runningInBackground++;
      const isBusy = this.isBusy(account);
      if (isBusy) this.runningForBusy++;
      account.next = undefined;
      waiting.splice(next, 1)[0]!.start(isBusy);
    }
  }

  private findNextAccount(): Account | undefined {
    const own = this.accounts.get('');
    if (own?.waiting.length && this.turnCount - this.lastOwnTurn >= OWN_TURN_INTERVAL - 1) return own;
    const { concurrency, perAccount } = this.options;
    const now = performance.now();
    const isOldestDue = {
      request: this.turnCount % OLDEST_REQUEST_INTERVAL === 0,
      update: this.turnCount % OLDEST_UPDATE_INTERVAL === 0,
    };
    const mayUpdate = this.runningInBackground < Math.ceil(concurrency / 2);
    const mayServeBusy = this.runningForBusy < Math.ceil(concurrency / 3);
    let found: Account | undefined;
    let lowestCost = Infinity;
    let nextRestEnd = Infinity;
    for (const accounts of mayUpdate ? [this.accounts, this.backgroundAccounts] : [this.accounts]) {
      let compared = 0;
      for (const account of accounts.values()) {
        const { key, waiting, isBackground } = account;
        if (!waiting.length || (key && account.running >= perAccount)) continue;
        if (!mayServeBusy && this.isBusy(account)) continue;
        // The server's own tasks depend on each other, so they keep their order.
        account.next ??= key && !this.isOldestTaskDue(account, now) ? this.findShortest(waiting) : 0;
        const estimate = this.estimateMs(waiting[account.next]!);
        const restEnd = this.getRestEnd(account, estimate);
        if (restEnd > now) {
          nextRestEnd = Math.min(nextRestEnd, restEnd);
          continue;
        }
        if (isOldestDue[isBackground ? 'update' : 'request']) return account;
        const handicap = isBackground ? UPDATE_HANDICAP_MS : 0;
        const cost = estimate + this.getRecentUse(key, now).ms + this.getDemand(account) + handicap;
        if (cost < lowestCost) [found, lowestCost] = [account, cost];
        if (++compared === MAX_COMPARED) break;
      }
    }
    if (!found && nextRestEnd < Infinity) {
      clearTimeout(this.timer);
      this.timer = setTimeout(() => this.startNext(), nextRestEnd - now + 1);
    }
    return found;
  }

  /** When the account may start a task that probably takes this long. */
  private getRestEnd({ key, mustRest, isBackground }: Account, estimate: number): number {
    const { shortTaskMs, veryLongTaskMs } = this.options;
    if (!mustRest || (estimate <= shortTaskMs && !isBackground)) return 0;
    const ownRestEnd = (this.restsUntil.get(key) ?? 0) - MAX_OWED_REST_MS;
    return estimate > veryLongTaskMs ? Math.max(ownRestEnd, this.veryLongTasksRestUntil) : ownRestEnd;
  }

  private getRecentUse(key: string, now: number): { ms: number; demand: number } {
    const { ms, demand, at } = this.recentUse.get(key) ?? { ms: 0, demand: 0, at: now };
    const remaining = this.halve(now - at);
    return { ms: ms * remaining, demand: demand * remaining };
  }

  /** Grows from the account's earlier demand towards that of one that never pauses. */
  private getDemand({ mustRest, since, earlierDemand, lastEnd }: Account): number {
    if (!mustRest) return 0;
    const { highestDemand } = this;
    return highestDemand - (highestDemand - earlierDemand) * this.halve(lastEnd - since);
  }

  private get highestDemand(): number {
    return (DEMAND_WEIGHT * this.options.useHalfLifeMs) / Math.LN2;
  }

  private isBusy(account: Account): boolean {
    return this.getDemand(account) > this.highestDemand / 2;
  }

  /** What remains of 1 after this time. */
  private halve(elapsedMs: number): number {
    return 2 ** (-elapsedMs / this.options.useHalfLifeMs);
  }

  private recordUse(account: Account, duration: number): void {
    const now = performance.now();
    account.lastEnd = now;
    const { key } = account;
    const ms = this.getRecentUse(key, now).ms + duration;
    this.recentUse.delete(key);
    this.recentUse.set(key, { ms, demand: this.getDemand(account), at: now });
    for (const [other, { at }] of this.recentUse) {
      if (now - at < 20 * this.options.useHalfLifeMs) break;
      this.recentUse.delete(other);
    }
  }

  /** An unknown task may be long. */
  private estimateMs({ kind }: Waiter): number {
    return this.durations.get(kind) ?? this.options.shortTaskMs + 1;
  }

  private isOldestTaskDue(account: Account, now: number): boolean {
    if ((account.turnCount + 1) % OLDEST_TASK_INTERVAL) return false;
    return this.getRestEnd(account, this.estimateMs(account.waiting[0]!)) <= now;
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

  private demandRest({ key, isBackground }: Account, duration: number): void {
    const { shortTaskMs, veryLongTaskMs, restFactor, sharedRestFactor } = this.options;
    if (duration > veryLongTaskMs)
      this.veryLongTasksRestUntil = performance.now() + sharedRestFactor * duration;
    // A thousand short updates after each write would keep the queue as busy as a long task.
    const rest = (isBackground ? duration : duration - shortTaskMs) * restFactor;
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
