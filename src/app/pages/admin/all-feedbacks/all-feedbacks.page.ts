import { Component, inject, signal } from '@angular/core';
import type { Feedback } from '#domain/feedback/feedback';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { PhoneVerificationComponent } from '#app/components/ui/phone-verification/phone-verification.component';
import { IonIcon } from '#app/platform/ionic';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';

/** What users sent through the feedback form and the contact form, newest first. */
@Component({
  selector: 'app-all-feedbacks',
  imports: [ADMIN_KIT, IonIcon, LocalDatePipe, PhoneVerificationComponent, RichLabelComponent, TranslatePipe],
  templateUrl: './all-feedbacks.page.html',
  styleUrl: './all-feedbacks.page.css',
})
export default class AllFeedbacksPage {
  protected readonly activeTab = signal(0);
  protected readonly dateFormat = 'MMM d, yyyy, h:mm:ss a';
  protected readonly feedbacks = new ResourceList({
    request: limit => ['feedback:getFeedbacks', limit],
    rows: 'feedback:publishFeedbacks',
  });
  protected readonly contactRequests = new ResourceList({
    request: limit => ['feedback:getContactRequests', limit],
    rows: 'feedback:publishContactRequests',
  });

  private readonly modals = inject(ModalPages);

  protected viewDetails({ description, images }: Feedback): void {
    void this.modals.open('feedback-details', { componentProps: { desc: description, images } });
  }
}
