import { setImmediate as yieldToEventLoop, setTimeout as sleep } from 'node:timers/promises';
import { fromWire } from '#domain/cloud/values';
import { logger } from '#backend/lib/logger';
import type { Job } from './job.ts';
import type { SqlSession } from '../database/database.ts';
import type { DocumentStore } from './store.ts';

const SECOND_MS = 1000;
/** A worker must renew its claim within this time, or another worker takes the job over. */
const LEASE_INTERVAL = '60 seconds';
/** Handlers run concurrently, so that one waiting for an external service does not block the others. */
const MAX_RUNNING_HANDLERS = 32;
/** Includes the jobs that only wait for their commit. Bounded, so that a backlog cannot crowd out other writes. */
const MAX_CLAIMED_JOBS = 128;
const MAX_ATTEMPTS = 20;

interface ClaimedJob {
  id: number;
  name: string;
  argument: string;
  /** Also a fencing token: it identifies the latest claim. */
  attempts: number;
}

/**
 * Runs the background jobs that transactions enqueue. Several instances can share the queue. One commit can enqueue
 * dozens of jobs, so jobs are claimed in bulk and complete in shared commits too.
 */
export class JobQueue<Backend> {
  private readonly store: DocumentStore;
  private readonly database: SqlSession;
  private readonly jobs: ReadonlyMap<string, Job<Backend>>;
  private readonly backend: Backend;
  private readonly claimed = new Map<ClaimedJob, Promise<void>>();
  private runningHandlers = 0;
  /** False once a claim has found nothing more, until a job is enqueued or the poll timer fires. */
  private mayHaveDueJobs = false;
  private claiming?: Promise<void>;
  private pollTimer?: NodeJS.Timeout;
  /** Whether the database may be closed, so that a job that is still running can neither finish nor be rescheduled. */
  private isStopped = false;

  constructor(store: DocumentStore, jobs: readonly Job<Backend>[], backend: Backend) {
    this.store = store;
    this.database = store.database;
    this.jobs = new Map(jobs.map(job => [job.name, job]));
    this.backend = backend;
  }

  async start(): Promise<void> {
    this.isStopped = false;
    // The embedded database has no other instances, so any claimed job was left by a crash.
    if (!this.store.database.pubSub)
      await this.database.query('update job set due = now() where attempts > 0 and failure is null');
    // Jobs that have given up get new attempts, because a restart often follows the repair of what made them fail.
    await this.database.query(
      `update job set attempts = 0, due = now() where attempts >= ${MAX_ATTEMPTS} and failure is not null`,
    );
    this.store.events.on('jobs', this.wake);
    this.pollTimer = setInterval(this.wake, SECOND_MS);
    this.wake();
  }

  /** Waits briefly for running jobs. Unfinished jobs run again after the next start. */
  async stop(): Promise<void> {
    this.store.events.off('jobs', this.wake);
    clearInterval(this.pollTimer);
    this.pollTimer = undefined;
    const finished = Promise.resolve(this.claiming).then(() => Promise.all(this.claimed.values()));
    await Promise.race([finished, sleep(3 * SECOND_MS, undefined, { ref: false })]);
    this.isStopped = true;
    await Promise.all([...this.claimed.keys()].map(job => this.release(job))).catch(error =>
      logger.error('Releasing unfinished jobs failed:', error),
    );
  }

  /**
   * Makes an unfinished job due again. The interrupted attempt does not count, unlike one that a crash ends, which the job itself
   * may have caused.
   */
  private async release({ id, attempts }: ClaimedJob): Promise<void> {
    const sql =
      'update job set attempts = attempts - 1, due = now() where id = $1 and attempts = $2 and failure is null';
    await this.database.query(sql, [id, attempts]);
  }

  private readonly wake = (): void => {
    this.mayHaveDueJobs = true;
    this.dispatch();
  };

  private get freeSlots(): number {
    return Math.min(MAX_RUNNING_HANDLERS - this.runningHandlers, MAX_CLAIMED_JOBS - this.claimed.size);
  }

  /** Starts a claim, unless one is in progress or there is nothing to claim. */
  private dispatch(): void {
    if (!this.pollTimer || this.claiming || !this.mayHaveDueJobs || this.freeSlots <= 0) return;
    this.claiming = this.startDueJobs()
      .catch(error => logger.error('Claiming jobs failed:', error))
      .finally(() => {
        this.claiming = undefined;
        this.dispatch();
      });
  }

  private async startDueJobs(): Promise<void> {
    // Handlers that finish in the same event loop turn free their slots for one claim.
    await yieldToEventLoop();
    const limit = this.freeSlots;
    this.mayHaveDueJobs = false;
    const jobs = await this.database.query<ClaimedJob>(
      `update job set attempts = attempts + 1, failure = null, due = now() + interval '${LEASE_INTERVAL}'
        where id = any(array(select id from job where due <= now() and attempts < ${MAX_ATTEMPTS}
                              order by due, id limit $1 for update skip locked))
        returning id, name, argument, attempts`,
      [limit],
    );
    if (jobs.length === limit) this.mayHaveDueJobs = true;
    for (const job of jobs.toSorted((one, other) => one.id - other.id)) {
      const running = this.runJob(job)
        .catch(error => logger.error(`Rescheduling the job "${job.name}" failed:`, error))
        .finally(() => {
          this.claimed.delete(job);
          this.dispatch();
        });
      this.claimed.set(job, running);
    }
  }

  private async runJob(job: ClaimedJob): Promise<void> {
    const renewal = setInterval(() => void this.renewLease(job), 20 * SECOND_MS);
    try {
      const effects = await this.runHandler(job);
      await this.store.transaction(async tx => {
        if (await tx.completeJob(job)) await effects?.(tx);
      });
    } catch (error) {
      if (this.isStopped) return;
      logger.error(`The job "${job.name}" failed (attempt ${job.attempts}):`, error);
      await this.scheduleRetry(job, String(error));
    } finally {
      clearInterval(renewal);
    }
  }

  private async runHandler({ name, argument }: ClaimedJob) {
    this.runningHandlers++;
    try {
      const definition = this.jobs.get(name);
      if (!definition) throw new Error('No handler is registered for this job');
      return await definition.work(fromWire(JSON.parse(argument)), this.backend);
    } finally {
      this.runningHandlers--;
      this.dispatch();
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
