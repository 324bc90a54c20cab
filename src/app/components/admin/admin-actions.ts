import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Bus, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** A topic with its arguments: `['brands:deleteBrand', id]`. */
export type Message = { [T in Topic]: [T, ...Topics[T]] }[Topic];

export const publish = (bus: Pick<Bus, 'publish'>, [topic, ...args]: Message) =>
  bus.publish(topic, ...(args as Topics[Topic]));

type OutcomeTopic = { [T in Topic]: Topics[T] extends [string, boolean] ? T : never }[Topic];

interface DeleteOptions {
  /** The question to confirm. Without it the record is deleted at once. */
  confirm?: string;
  /** The record's name, shown with the question if the user deletes it from a list. */
  name?: string;
  /** Text of the loading indicator. */
  progress?: string;
  run: () => Promise<boolean>;
  done: string;
  failed?: string;
}

/** Long enough for an image upload on a slow network. */
const REQUEST_TIMEOUT_MS = 60_000;

/** Requests, confirmations and toasts for staff screens. All texts are label keys. */
@Service()
export class AdminActions {
  private readonly bus = inject(Bus);
  private readonly connectivity = inject(Connectivity);
  private readonly dialogs = inject(Dialogs);
  private readonly translate = inject(TranslateService);
  private readonly queues = new Map<Topic, Promise<boolean>>();

  /** Publishes a request and resolves to whether it succeeded. Pass `failure` if the service has such topics. */
  send(
    request: Message,
    success: Topic,
    failure: Topic | readonly Topic[] = [],
    timeoutMs = REQUEST_TIMEOUT_MS,
  ): Promise<boolean> {
    // Responses carry no request id, so requests that share a response topic run one at a time.
    const run = () => this.exchange(request, success, [failure].flat(), timeoutMs);
    const result = this.queues.get(success)?.then(run) ?? run();
    this.queues.set(success, result);
    return result;
  }

  /** Like `send`, for a response that says whether the server agreed. Resolves to its message if it did. */
  async sendForMessage(request: Message, response: OutcomeTopic): Promise<string | undefined> {
    let confirmation: string | undefined;
    const unsubscribe = this.bus.on(response, (message, isDone) => {
      confirmation = isDone ? message : undefined;
    });
    const hasResponse = await this.send(request, response).finally(unsubscribe);
    return hasResponse ? confirmation : undefined;
  }

  /** Confirms, deletes and shows the outcome. Resolves to whether the record was deleted. */
  async delete(options: DeleteOptions): Promise<boolean> {
    if (options.confirm && !(await this.confirmDeletion(this.text(options.confirm), options.name)))
      return false;
    const progress = this.text(options.progress ?? 'SHARED.please_wait');
    await this.dialogs.presentLoading(REQUEST_TIMEOUT_MS, progress);
    const deleted = await options.run().finally(() => this.dialogs.dismissLoading());
    return this.report(deleted, options.done, options.failed);
  }

  private confirmDeletion(question: string, name?: string): Promise<boolean> {
    const confirm = this.text('SHARED.delete');
    const options = { header: confirm, subHeader: name, confirm, isDestructive: true };
    return this.dialogs.presentAlertConfirm(question, options);
  }

  /** Shows a toast for the outcome and passes it on. Without `done`, success is silent. */
  report(succeeded: boolean, done?: string, failed?: string): boolean {
    const text = succeeded ? done : this.explainFailure(failed);
    if (text) void this.dialogs.presentToast(this.text(text), succeeded ? 2000 : 5000, 'above-footer');
    return succeeded;
  }

  /** Returns the text for a request that has just failed. A lost connection takes precedence. */
  explainFailure(text = 'SHARED.some_issue_msg'): string {
    return this.connectivity.isOffline() ? 'SHARED.offline' : text;
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }

  private exchange(
    request: Message,
    success: Topic,
    failures: readonly Topic[],
    timeoutMs: number,
  ): Promise<boolean> {
    return new Promise(resolve => {
      const finish = (succeeded: boolean) => {
        clearTimeout(timer);
        for (const unsubscribe of subscriptions) unsubscribe();
        resolve(succeeded);
      };
      const timer = setTimeout(finish, timeoutMs, false);
      const subscriptions = [
        this.bus.on(success, () => finish(true)),
        ...failures.map(topic => this.bus.on(topic, () => finish(false))),
        this.bus.on('requestFailed', topic => topic === request[0] && finish(false)),
      ];
      publish(this.bus, request);
    });
  }
}
