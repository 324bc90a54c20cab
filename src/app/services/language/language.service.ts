import { inject, Service } from '@angular/core';
import { oldestFirst } from '#domain/cloud/query';
import type { Listed } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { serviceBus } from '../../bus/service-bus.ts';
import { Documents } from '../../platform/cloud/documents.ts';

/** The languages that the shop offers, among those that the app has texts in. */
@Service()
export class LanguageService {
  private readonly bus = serviceBus('language-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    this.bus.on('language:getAddedLanguages', async () =>
      this.bus.publish('language:publishAddedLanguages', await this.getAddedLanguages()),
    );
  }

  getAddedLanguages(): Promise<Listed<Language>[]> {
    return this.documents.list<Language>('languages', {
      where: [['isAdded', '==', true]],
      ...oldestFirst('sortedAt'),
    });
  }
}
