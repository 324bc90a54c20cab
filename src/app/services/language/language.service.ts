import { inject, Service } from '@angular/core';
import { oldestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';

/** The languages that the shop has enabled, out of those the app has translations for. */
@Service()
export class LanguageService {
  private readonly bus = serviceBus('language-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    this.bus.on('language:getAddedLanguages', async () =>
      this.bus.publish('language:publishAddedLanguages', await this.getAddedLanguages()),
    );
  }

  getAddedLanguages(): Promise<WithId<Language>[]> {
    return this.documents.list('languages', {
      where: [['isAdded', '==', true]],
      ...oldestFirst('sortedAt'),
    });
  }
}
