import { inject, Service } from '@angular/core';
import type { FormSubmission } from '#domain/page/widget';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** What people answer in the forms that the shop's owner puts on a page. */
@Service()
export class FormSubmissions {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly store = inject(LocalStore);

  /** Files come as data URLs, and are kept by their address. False when the shop could not take it all. */
  submitForm({ formData, ...form }: FormSubmission): Promise<boolean> {
    return this.errors.succeeds('widgets-service:submitForm', async () => {
      const answers: Record<string, unknown> = {};
      for (const [name, answer] of Object.entries(formData))
        answers[name] = isFile(answer) ? await this.keep(answer, form.userId) : answer;
      await this.documents.add('forms', { ...form, formData: answers });
    });
  }

  /** Whether the person may fill in this form. */
  async checkFormAlreadySubmitted(
    widgetId: string,
    multipleSubmissions = false,
  ): Promise<'no_login' | 'not_submitted' | 'submitted' | 'error'> {
    const answer = await this.errors.guard('widgets-service:checkFormAlreadySubmitted', async () => {
      const uid = await this.store.get('uid');
      if (!uid) return 'no_login';
      if (multipleSubmissions) return 'not_submitted';
      const own = await this.documents.list<FormSubmission>('forms', { where: [['userId', '==', uid]] });
      return own.some(form => form.widgetId === widgetId) ? 'submitted' : 'not_submitted';
    });
    return answer ?? 'error';
  }

  private keep(file: string, uid: string): Promise<string> {
    return this.files.upload(`forms/${uid}/${this.documents.newId()}`, file);
  }
}

const isFile = (answer: unknown): answer is string =>
  typeof answer === 'string' && /^data:[^,]*;base64,/.test(answer);
