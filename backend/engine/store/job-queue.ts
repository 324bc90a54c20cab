import { setTimeout as pause } from 'node:timers/promises';
import { fromWire } from '#domain/cloud/values';
import type { Job } from './job.ts';
import type { SqlSession } from '../database/database.ts';
import type { DocumentStore } from './store.ts';

const second = 1000;
/** Whoever took a job says so again within this time, or another process takes it over. */
const lease = '60 seconds';
/** At once, so that one who waits for an outside service does not hold the others up. */
const mostWorkers = 4;
const mostAttempts = 20;

export interface ClaimedJob {
  id: number;
  name: string;
  argument: string;
  /** Also tells who took it last. */
  attempts: number;
}

/** Does what transactions have left for later. Several processes share the work. */
export class JobQueue<Backend> {
  private readonly store: DocumentStore;
  private readonly database: SqlSession;
  private readonly jobs: ReadonlyMap<string, Job<Backend>>;
  private readonly backend: Backend;
  private readonly workers = new Set<Promise<void>>();
  private clock?: NodeJS.Timeout;

  constructor(store: DocumentStore, jobs: readonly Job<Backend>[], backend: Backend) {
    this.store = store;
    this.database = store.database;
    this.jobs = new Map(jobs.map(job => [job.name, job]));
    this.backend = backend;
  }

  async start(): Promise<void> {
    // Nobody else can be at work on the embedded database: what is taken was left by a crash.
    if (!this.store.database.pubSub)
      await this.database.query('update job set due = now() where attempts > 0 and failure is null');
    this.store.events.on('jobs', this.spawnWorker);
    this.clock = setInterval(this.spawnWorker, second);
    this.spawnWorker();
  }

  /** Waits a little for the work at hand; what does not get done is done after the next start. */
  async stop(): Promise<void> {
    this.store.events.off('jobs', this.spawnWorker);
    clearInterval(this.clock);
    this.clock = undefined;
    await Promise.race([Promise.all(this.workers), pause(3 * second, undefined, { ref: false })]);
  }

  private readonly spawnWorker = (): void => {
    if (!this.clock || this.workers.size === mostWorkers) return;
    const worker = this.work()
      .catch(error => console.error('Jobs have to wait:', error))
      .finally(() => this.workers.delete(worker));
    this.workers.add(worker);
  };

  private async work(): Promise<void> {
    for (let job = await this.claimNext(); job; job = await this.claimNext()) {
      this.spawnWorker(); // there may be more
      await this.runJob(job);
    }
  }

  private async claimNext(): Promise<ClaimedJob | undefined> {
    if (!this.clock) return undefined;
    const [job] = await this.database.query<ClaimedJob>(
      `update job set attempts = attempts + 1, failure = null, due = now() + interval '${lease}'
        where id = (select id from job where due <= now() and attempts < ${mostAttempts}
                     order by due limit 1 for update skip locked)
        returning id, name, argument, attempts`,
    );
    return job;
  }

  private async runJob(job: ClaimedJob): Promise<void> {
    const renewal = setInterval(() => void this.renew(job), 20 * second);
    try {
      const known = this.jobs.get(job.name);
      if (!known) throw new Error('Nobody knows how to do it');
      const effects = await known.work(fromWire(JSON.parse(job.argument)), this.backend);
      await this.store.transaction(async tx => {
        if (await tx.completeJob(job)) await effects?.(tx);
      });
    } catch (error) {
      console.error(`The job "${job.name}" failed (attempt ${job.attempts}):`, error);
      await this.postpone(job, String(error));
    } finally {
      clearInterval(renewal);
    }
  }

  private async renew({ id, attempts }: ClaimedJob): Promise<void> {
    const sql = `update job set due = now() + interval '${lease}' where id = $1 and attempts = $2`;
    await this.database.query(sql, [id, attempts]).catch(() => {}); // then another one takes it over
  }

  private async postpone({ id, attempts }: ClaimedJob, failure: string): Promise<void> {
    const sql = `update job set failure = $3, due = now() + $4 * interval '1 second' where id = $1 and attempts = $2`;
    await this.database.query(sql, [id, attempts, failure, Math.min(2 ** attempts, 3600)]);
  }
}
