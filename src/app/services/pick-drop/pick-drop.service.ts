import { inject, Service } from '@angular/core';
import { from, Observable, switchMap } from 'rxjs';
import { ApiError } from '#domain/cloud/api-error';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import {
  PICK_DROP_ORDERS,
  type PickDropOrder,
  type PickDropRequest,
  type PickDropResult,
  type PickDropStatus,
} from '#domain/pick-drop/pick-drop-order';
import type { PickDropSettings } from '#domain/pick-drop/pick-drop-price';
import { readSettings } from '#domain/settings/read-settings';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { RequestFailure } from '#app/bus/bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

type Jobs = WithId<PickDropOrder>[];
type JobQuery = QueryOn<typeof PICK_DROP_ORDERS>;

const MAX_WAITING_JOBS = 500;

/** Books pick-and-drop jobs, lists them for customers and agents, and records an agent's progress. */
@Service()
export class PickDropService {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);

  /** `active` is also false while the shop's flag for the feature is off. */
  async getPickDropSettings(): Promise<PickDropSettings> {
    const [settings, active] = await Promise.all([
      readSettings(this.documents, 'features/pickDrop'),
      isFeatureOn('pickDrop', this.documents),
    ]);
    return { ...settings, active };
  }

  /** Returns the distance part of the price. Rejects with `not-found` if there is no route. */
  getDeliveryCost(job: Pick<PickDropOrder, 'pickup' | 'drop'>): Promise<number> {
    return this.functions.call('pickDrop-getPickDropCost', { obj: job });
  }

  async createOrder(request: PickDropRequest): Promise<PickDropResult | RequestFailure> {
    try {
      return await this.functions.call('pickDrop-createOrder', request);
    } catch (error) {
      this.errors.log(error, 'pick-drop-service:createOrder');
      return new RequestFailure(error);
    }
  }

  /** Returns undefined if the server cannot be reached. */
  isBooked({ requestId }: PickDropRequest): Promise<boolean | undefined> {
    return this.errors.guard('pick-drop-service:isBooked', async () => {
      const uid = (await this.store.get('uid')) ?? '';
      return !!(await this.documents.read(`${PICK_DROP_ORDERS}/${uid}-${requestId}`));
    });
  }

  /** The signed-in customer's newest jobs, live. */
  getOrders(limit: number): Observable<Jobs> {
    return this.watchOwnJobs('user.id', limit);
  }

  /** The signed-in agent's newest jobs in these statuses, live. */
  getDeliveryAgentOrders(statuses: readonly PickDropStatus[], limit: number): Observable<Jobs> {
    return this.watchOwnJobs('delivery.agentId', limit, [['status', 'in', statuses]]);
  }

  /**
   * Reports all customers' jobs that nobody has picked up yet, live and newest first: nobody may ever close the old ones. Only
   * for staff. After `onFailure`, an update can still follow.
   */
  watchWaitingJobs(onUpdate: (jobs: Jobs) => void, onFailure: () => void): LiveSubscription {
    const where: JobQuery['where'] = [['status', 'in', ['pending', 'picked']]];
    const query: JobQuery = { where, ...newestFirst('createdAt'), limit: MAX_WAITING_JOBS };
    return this.documents.watch(PICK_DROP_ORDERS, query, onUpdate, error => {
      this.errors.log(error, 'pick-drop-service:watchWaitingJobs');
      onFailure();
    });
  }

  /** Reports the job's state, live. It is undefined once another agent has the job. */
  watchJob(id: string, onUpdate: (job: PickDropOrder | undefined) => void): LiveSubscription {
    return this.documents.watchOne(`${PICK_DROP_ORDERS}/${id}`, onUpdate);
  }

  /** "conflict": the job has been cancelled or given to another agent meanwhile. */
  async setStatus(id: string, status: PickDropStatus): Promise<'saved' | 'conflict' | 'failed'> {
    const path = `${PICK_DROP_ORDERS}/${id}` as const;
    const isRefusal = (error: unknown) =>
      error instanceof ApiError && (error.code === 'denied' || error.code === 'not-found');
    try {
      await this.documents.update(path, { status }).catch(async (error: unknown) => {
        // An earlier attempt may have been stored although its response was lost.
        if (!isRefusal(error) || (await this.documents.read(path))?.status !== status) throw error;
      });
      return 'saved';
    } catch (error) {
      if (isRefusal(error)) return 'conflict';
      this.errors.log(error, 'pick-drop-service:setStatus');
      return 'failed';
    }
  }

  private watchOwnJobs(
    uidField: 'user.id' | 'delivery.agentId',
    limit: number,
    where: JobQuery['where'] = [],
  ): Observable<Jobs> {
    const watch = (uid: string) =>
      new Observable<Jobs>(subscriber => {
        const subscription = this.documents.watch(
          PICK_DROP_ORDERS,
          { where: [[uidField, '==', uid], ...where], ...newestFirst('createdAt'), limit },
          jobs => subscriber.next(jobs),
          error => {
            this.errors.log(error, `pick-drop-service:watchOwnJobs ${uidField}`);
            subscriber.error(error);
          },
        );
        return () => subscription.stop();
      });
    return from(this.store.get('uid')).pipe(switchMap(uid => watch(uid ?? '')));
  }
}
