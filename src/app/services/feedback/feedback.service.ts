import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { Feedback } from '#domain/feedback/feedback';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ResumableSaves } from '../shared/resumable-saves.ts';
import { CurrentUser } from '../user/current-user.ts';

/** Saves a user's feedback, and lists feedback and contact requests for staff. */
@Service()
export class FeedbackService {
  private readonly bus = serviceBus('feedback-service');
  private readonly currentUser = inject(CurrentUser);
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);
  private readonly saves = inject(ResumableSaves);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('feedback:saveFeedback', (...draft) => this.saveFeedback(...draft));
    bus.on('feedback:getFeedbacks', async limit =>
      bus.publish('feedback:publishFeedbacks', await documents.list('feedbacks', newest(limit))),
    );
    bus.on('feedback:getContactRequests', async limit =>
      bus.publish('feedback:publishContactRequests', await documents.list('contactUs', newest(limit))),
    );
  }

  /** After a failure, sending the same feedback again continues with the step that failed. */
  private async saveFeedback(...[id, description, images]: Topics['feedback:saveFeedback']): Promise<void> {
    const path = `feedbacks/${id}` as const;
    const { uid: userId, name: userName, phoneNo: userPhone } = this.currentUser;
    await this.saves.run(path, async save => {
      const feedback = { userId, userName, userPhone, description, images: [], createdAt: new Date() };
      await save.once('text', description, () => this.documents.set(path, feedback satisfies Feedback));
      // One at a time, so that the images keep their order.
      for (const [index, { url }] of images.entries())
        await save.once(`image ${index}`, url, () => this.files.upload(`${path}/images/${index}.png`, url));
    });
    this.bus.publish('feedback:saveFeedbackSuccess');
  }
}

const newest = (limit: number | undefined) => ({ ...newestFirst('createdAt'), ...(limit && { limit }) });
