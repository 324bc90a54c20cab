import { Component, computed, inject, signal } from '@angular/core';
import { MAX_FEEDBACK_CHARACTERS, MAX_FEEDBACK_IMAGES } from '#domain/feedback/feedback';
import { Bus } from '#app/bus/bus';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { ImageAttachmentsComponent } from '#app/components/ui/images/image-attachments.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { newId } from '#app/platform/cloud/new-id';
import { IonButton, IonContent, IonFooter, IonToolbar } from '#app/platform/ionic';
import { IonCard, IonTextarea } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ImagePicker } from '#app/services/shared/image-picker';

/** Sends the shop a feedback text with a few photos. */
@Component({
  selector: 'app-user-feedback',
  imports: [
    FieldErrorComponent,
    ImageAttachmentsComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonTextarea,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './user-feedback.page.html',
  styles: `
    ion-card {
      --field-gap: var(--page-margin);
      display: grid;
      gap: var(--page-margin);
      margin: 0;
      padding: var(--page-margin);
    }
    h1 {
      margin: 0;
      color: var(--color-text);
      font-size: var(--text-l);
      font-weight: 700;
    }
    ion-card > ion-button {
      justify-self: start;
      margin: 0;
    }
  `,
})
export default class UserFeedbackPage {
  protected readonly description = signal('');
  /** Data URLs. */
  protected readonly images = signal<readonly string[]>([]);
  protected readonly error = signal<FieldError | undefined>(undefined);

  private readonly bus = inject(Bus);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly picker = inject(ImagePicker);
  /** The id stays the same until the form is edited, so that a retry resumes the upload instead of repeating it. */
  private readonly draft = computed(() => ({
    id: newId(),
    description: this.description(),
    images: this.images().map(url => ({ url })),
  }));
  private isSaving = false;

  protected openImageActionSheet(): Promise<void> {
    return this.images().length < MAX_FEEDBACK_IMAGES
      ? this.picker.imageActionSheet(images => this.addImages(images))
      : this.dialogs.presentAlert(this.texts.max_images_upload_msg);
  }

  protected removeImage(index: number): void {
    this.images.update(images => images.filter((_, position) => position !== index));
  }

  protected async saveFeedback(): Promise<void> {
    if (this.isSaving) return;
    const message = this.description().trim()
      ? findExcessLength(this.labels, this.description(), MAX_FEEDBACK_CHARACTERS)
      : this.texts.enter_feedback_content_msg;
    if (message) return this.error.set({ field: 'description', message });
    this.isSaving = true;
    await this.dialogs.presentLoading(0, this.texts.saving_feedback);
    const { id, description, images } = this.draft();
    const { succeeded, error } = await this.bus.request('feedback:saveFeedback', id, description, images);
    this.isSaving = false;
    if (!succeeded) return this.dialogs.presentFailure(error);
    this.description.set('');
    this.images.set([]);
    await this.dialogs.presentResult(this.texts.feedback_submitted_msg, 'success');
  }

  /** Keeps the images that fit, and says so if some do not. */
  private addImages(added: readonly string[]): void {
    const images = [...this.images(), ...added];
    this.images.set(images.slice(0, MAX_FEEDBACK_IMAGES));
    if (images.length > MAX_FEEDBACK_IMAGES) void this.dialogs.presentAlert(this.texts.max_images_upload_msg);
  }

  private get texts() {
    return this.labels.labels.USER_FEEDBACK;
  }
}
