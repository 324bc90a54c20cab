import { setTimeout as sleep } from 'node:timers/promises';
import { fromWire } from '#domain/cloud/values';
import { logger } from '#backend/lib/logger';
import type { Job } from './job.ts';
import type { SqlSession } from '../database/database.ts';
import type { DocumentStore } from './store.ts';

const SECOND_MS = 1000;
/** A worker must renew its claim within this time, or another worker takes the job over. */
const LEASE_INTERVAL = '60 seconds';
/** Several workers, so that a job waiting for an external service does not block the others. */
const MAX_WORKERS = 4;
const MAX_ATTEMPTS = 20;

export interface ClaimedJob {
  id: number;
  name: string;
  argument: string;
  /** Also a fencing token: it identifies the latest claim. */
  attempts: number;
}

/** Runs the background jobs that transactions enqueue. Several instances can share the queue. */
export class JobQueue<Backend> {
  private readonly store: DocumentStore;
  private readonly database: SqlSession;
  private readonly jobs: ReadonlyMap<string, Job<Backend>>;
  private readonly backend: Backend;
  private readonly workers = new Set<Promise<void>>();
  private pollTimer?: NodeJS.Timeout;

  constructor(store: DocumentStore, jobs: readonly Job<Backend>[], backend: Backend) {
    this.store = store;
    this.database = store.database;
    this.jobs = new Map(jobs.map(job => [job.name, job]));
    this.backend = backend;
  }

  async start(): Promise<void> {
    // The embedded database has no other instances, so any claimed job was left by a crash.
    if (!this.store.database.pubSub)
      await this.database.query('update job set due = now() where attempts > 0 and failure is null');
    this.store.events.on('jobs', this.spawnWorker);
    this.pollTimer = setInterval(this.spawnWorker, SECOND_MS);
    this.spawnWorker();
  }

  /** Waits briefly for running jobs. Unfinished jobs run again after the next start. */
  async stop(): Promise<void> {
    this.store.events.off('jobs', this.spawnWorker);
    clearInterval(this.pollTimer);
    this.pollTimer = undefined;
    await Promise.race([Promise.all(this.workers), sleep(3 * SECOND_MS, undefined, { ref: false })]);
  }

  private readonly spawnWorker = (): void => {
    if (!this.pollTimer || this.workers.size === MAX_WORKERS) return;
    const worker = this.runWorker()
      .catch(error => logger.error('A job worker failed:', error))
      .finally(() => this.workers.delete(worker));
    this.workers.add(worker);
  };

  private async runWorker(): Promise<void> {
    for (let job = await this.claimNext(); job; job = await this.claimNext()) {
      this.spawnWorker(); // More jobs may be due.
      await this.runJob(job);
    }
  }

  private async claimNext(): Promise<ClaimedJob | undefined> {
    if (!this.pollTimer) return undefined;
    const [job] = await this.database.query<ClaimedJob>(
      `update job set attempts = attempts + 1, failure = null, due = now() + interval '${LEASE_INTERVAL}'
        where id = (select id from job where due <= now() and attempts < ${MAX_ATTEMPTS}
                     order by due limit 1 for update skip locked)
        returning id, name, argument, attempts`,
    );
    return job;
  }

  private async runJob(job: ClaimedJob): Promise<void> {
    const renewal = setInterval(() => void this.renewLease(job), 20 * SECOND_MS);
    try {
      const definition = this.jobs.get(job.name);
      if (!definition) throw new Error('No handler is registered for this job');
      const effects = await definition.work(fromWire(JSON.parse(job.argument)), this.backend);
      await this.store.transaction(async tx => {
        if (await tx.completeJob(job)) await effects?.(tx);
      });
    } catch (error) {
      logger.error(`The job "${job.name}" failed (attempt ${job.attempts}):`, error);
      await this.scheduleRetry(job, String(error));
    } finally {
      clearInterval(renewal);
    }
  }

  private async renewLease({ id, attempts }: ClaimedJob): Promise<void> {
    const sql = `update job set due = now() + interval '${LEASE_INTERVAL}' where id = $1 and attempts = $2`;
    await this.database.query(sql, [id, attempts]).catch(() => {}); // If the lease expires, another worker takes over.
  }

  private async scheduleRetry({ id, attempts }: ClaimedJob, failure: string): Promise<void> {
    const sql = `update job set failure = $3, due = now() + $4 * interval '1 second' where id = $1 and attempts = $2`;
    await this.database.query(sql, [id, attempts, failure, Math.min(2 ** attempts, 3600)]);
  }
}
