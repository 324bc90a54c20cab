import { inject, Service } from '@angular/core';
import type { ContactSettings } from '#domain/settings/contact-settings';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';

const key = 'faqPageData';

/** What people often ask, and how to reach the shop. */
@Service()
export class ContactInfo {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);

  /** Read once a run; empty when it cannot be read. */
  async getFaqData(): Promise<ContactSettings> {
    const kept = sessionStorage.getItem(key);
    if (kept) return JSON.parse(kept) as ContactSettings;
    const settings = await this.errors.guard('shared-service:getFaqData', () =>
      this.documents.read<ContactSettings>('settings/contactUs'),
    );
    if (settings) sessionStorage.setItem(key, JSON.stringify(settings));
    return settings ?? {};
  }
}
