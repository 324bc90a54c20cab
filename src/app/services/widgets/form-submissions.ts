import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { FormSubmission } from '#domain/page/widget';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Submits the custom forms that admins add to pages. */
@Service()
export class FormSubmissions {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly store = inject(LocalStore);

  /**
   * Uploads files given as data URLs and stores their URLs. Returns false if an upload or the write fails. Submitting
   * the same `id` again after a lost response stores nothing more.
   */
  submitForm({ id, formData, ...form }: WithId<FormSubmission>): Promise<boolean> {
    return this.errors.succeeds('widgets-service:submitForm', async () => {
      if (await this.documents.read(`forms/${id}`)) return;
      const values: Record<string, unknown> = {};
      for (const [name, value] of Object.entries(formData))
        values[name] = isFile(value) ? await this.upload(value, form.userId) : value;
      await this.documents.set(`forms/${id}`, { ...form, formData: values });
    });
  }

  /** The user can fill in the form only if this returns "not_submitted". */
  async checkFormAlreadySubmitted(
    widgetId: string,
    multipleSubmissions = false,
  ): Promise<'no_login' | 'not_submitted' | 'submitted' | 'error'> {
    const status = await this.errors.guard('widgets-service:checkFormAlreadySubmitted', async () => {
      const uid = await this.store.get('uid');
      if (!uid) return 'no_login';
      if (multipleSubmissions) return 'not_submitted';
      const submissions = await this.documents.list('forms', {
        where: [['userId', '==', uid]],
      });
      return submissions.some(form => form.widgetId === widgetId) ? 'submitted' : 'not_submitted';
    });
    return status ?? 'error';
  }

  private upload(file: string, uid: string): Promise<string> {
    return this.files.upload(`forms/${uid}/${this.documents.newId()}`, file);
  }
}

const isFile = (value: unknown): value is string =>
  typeof value === 'string' && /^data:[^,]*;base64,/.test(value);
