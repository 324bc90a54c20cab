import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { ContactRequest } from '#domain/feedback/contact-request';
import type { Feedback } from '#domain/feedback/feedback';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { CurrentUser } from '../user/current-user.ts';

/** Saves a user's feedback, and lists feedback and contact requests for staff. */
@Service()
export class FeedbackService {
  private readonly bus = serviceBus('feedback-service');
  private readonly currentUser = inject(CurrentUser);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('feedback:saveFeedback', (description, images) => this.saveFeedback(description, images));
    bus.on('feedback:getFeedbacks', async limit =>
      bus.publish('feedback:publishFeedbacks', await this.listNewest<Feedback>('feedbacks', limit)),
    );
    bus.on('feedback:getContactRequests', async limit =>
      bus.publish(
        'feedback:publishContactRequests',
        await this.listNewest<ContactRequest>('contactUs', limit),
      ),
    );
  }

  private async saveFeedback(description: string, images: readonly { url: string }[]): Promise<void> {
    const { uid: userId, name: userName, phoneNo: userPhone } = this.currentUser;
    const feedback: Feedback = {
      userId,
      userName,
      userPhone,
      description,
      images: [],
      createdAt: new Date(),
    };
    const id = await this.documents.add('feedbacks', feedback);
    this.bus.publish('feedback:saveFeedbackSuccess');
    // One at a time, so that the images keep their order.
    for (const [index, { url }] of images.entries())
      await this.errors.guard('feedback-service:saveFeedback', () =>
        this.files.upload(`feedbacks/${id}/images/${Date.now() + index}.png`, url),
      );
  }

  private listNewest<T>(collection: string, limit: number | undefined): Promise<WithId<T>[]> {
    return this.documents.list<T>(collection, { ...newestFirst('createdAt'), ...(limit && { limit }) });
  }
}
