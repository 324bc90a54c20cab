import { inject, Service } from '@angular/core';
import type { ContactSettings } from '#domain/settings/contact-settings';
import { readSettings } from '#domain/settings/read-settings';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';

const CACHE_KEY = 'faqPageData';

/** The FAQ and the shop's contact details. */
@Service()
export class ContactInfo {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);

  /** Cached for the app session. Returns an empty object if the read fails. */
  async getFaqData(): Promise<ContactSettings> {
    const cached = sessionStorage.getItem(CACHE_KEY);
    if (cached) return JSON.parse(cached) as ContactSettings;
    const settings = await this.errors.guard('shared-service:getFaqData', () =>
      readSettings(this.documents, 'settings/contactUs'),
    );
    if (settings) sessionStorage.setItem(CACHE_KEY, JSON.stringify(settings));
    return settings ?? {};
  }
}
