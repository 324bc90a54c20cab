import { inject, Service } from '@angular/core';
import type { ApiError } from '#domain/cloud/api-error';
import { Bus, type Outcome, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { Connectivity } from '#app/platform/cloud/connectivity';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** A topic with its arguments: `['brands:deleteBrand', id]`. */
export type Message = { [T in Topic]: [T, ...Topics[T]] }[Topic];

export const publish = (bus: Pick<Bus, 'publish'>, [topic, ...args]: Message) =>
  bus.publish(topic, ...(args as Topics[Topic]));

interface DeleteOptions {
  /** The question to confirm. Without it the record is deleted at once. */
  confirm?: LabelKey;
  /** The record's name, shown with the question if the user deletes it from a list. */
  name?: string;
  /** Text of the loading indicator. */
  progress?: LabelKey;
  run: () => Promise<boolean>;
  /** Without it, success is silent. */
  done?: LabelKey;
  failed?: LabelKey;
}

/** Requests, confirmations and toasts for staff screens. All texts are label keys. */
@Service()
export class AdminActions {
  private readonly bus = inject(Bus);
  private readonly connectivity = inject(Connectivity);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  /** Why the last `send` failed, until `explainFailure` has used it. */
  private lastError: ApiError | undefined;

  /** Sends a request and resolves to whether it succeeded, once its handlers have finished. */
  async send(...message: Message): Promise<boolean> {
    const { succeeded, error } = await this.request(...message);
    this.lastError = error;
    return succeeded;
  }

  /** Like `send`, but resolves to the outcome, which has the reason of a failure. */
  request(...[topic, ...args]: Message): Promise<Outcome> {
    return this.bus.request(topic, ...(args as Topics[Topic]));
  }

  /** Confirms, deletes and shows the outcome. Resolves to whether the record was deleted. */
  async delete(options: DeleteOptions): Promise<boolean> {
    if (options.confirm && !(await this.confirmDeletion(this.labels.get(options.confirm), options.name)))
      return false;
    const progress = this.labels.get(options.progress ?? 'SHARED.please_wait');
    await this.dialogs.presentLoading(0, progress);
    const deleted = await options.run().finally(() => this.dialogs.dismissLoading());
    return this.report(deleted, options.done, options.failed);
  }

  private confirmDeletion(question: string, name?: string): Promise<boolean> {
    const confirm = this.labels.get('SHARED.delete');
    const options = { header: confirm, subHeader: name, confirm, isDestructive: true };
    return this.dialogs.presentAlertConfirm(question, options);
  }

  /** Shows a toast for the outcome and passes it on. Without `done`, success is silent. */
  report(succeeded: boolean, done?: LabelKey | '', failed?: LabelKey): boolean {
    const text = succeeded ? done : this.explainFailure(failed);
    if (text) void this.dialogs.presentToast(this.labels.get(text), succeeded ? 2000 : 5000, 'above-footer');
    return succeeded;
  }

  /**
   * Returns the text for a request that has just failed, by default the last one that was sent here. What the connection tells
   * takes precedence.
   */
  explainFailure(text: LabelKey = 'SHARED.some_issue_msg', error = this.lastError): LabelKey {
    this.lastError = undefined;
    const reason = this.connectivity.explainFailure(error);
    return reason ? `SHARED.${reason}` : text;
  }
}
