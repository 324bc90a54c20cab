import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { writes } from '#app/platform/cloud/writes';
import { ErrorLog } from '#app/platform/log/error-log';
import { LanguageService } from './language.service.ts';

/** Lets staff choose the shop's languages, their order and the default. */
@Service()
export class LanguageAdministration {
  private readonly bus = serviceBus('language-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly languages = inject(LanguageService);

  initializeSubscriptions(): void {
    this.bus.on('language:getAvaialbleLanguages', async () =>
      this.bus.publish('language:publishAvaialbleLanguages', await this.documents.list('languages')),
    );
    this.bus.on('language:addLanguages', languages => this.addLanguages(languages));
    this.bus.on('language:makeDefault', (id, offered) => this.makeDefault(id, offered));
    this.bus.on('language:deleteLang', id => this.deleteLang(id));
  }

  /** Resolves to whether the new position was stored. */
  updateLangPosition(id: string, sortedAt: Date): Promise<boolean> {
    return this.errors.succeeds('language-service:updateLangPosition', async () => {
      await this.update([{ id, sortedAt }]);
      this.bus.publish('language:updateLangPostionSucess');
    });
  }

  private async addLanguages(changed: readonly WithId<Language>[]): Promise<void> {
    // A removed language keeps its default mark, and must not become a second default when it is added again.
    const offered = await this.languages.getAddedLanguages();
    const removedIds = changed.filter(({ isAdded }) => !isAdded).map(({ id }) => id);
    const remaining = offered.filter(({ id }) => !removedIds.includes(id));
    const defaults = [...remaining, ...changed.filter(({ isAdded }) => isAdded)].filter(
      ({ isDefault }) => isDefault,
    );
    await this.update(
      changed.map(({ id, isAdded, isDefault }) => ({
        id,
        isAdded,
        ...(isAdded && isDefault && id !== defaults[0]?.id && { isDefault: false }),
      })),
    );
    this.bus.publish('language:addLanguagesSuccess');
    this.bus.publish('language:getAddedLanguages');
  }

  private async makeDefault(defaultId: string, offered: readonly WithId<Language>[]): Promise<void> {
    await this.update(offered.map(({ id }) => ({ id, isDefault: id === defaultId })));
    this.bus.publish('language:makeDefaultSuccess', defaultId);
    this.bus.publish('language:getAddedLanguages');
  }

  private async deleteLang(id: string): Promise<void> {
    await this.update([{ id, isAdded: false }]);
    this.bus.publish('language:deleteLangSuccess', id);
    this.bus.publish('language:getAddedLanguages');
  }

  /** Writes all changes or none. */
  private async update(changes: readonly WithId<Partial<Language>>[]): Promise<void> {
    if (!changes.length) return;
    await this.documents.batch(changes.map(({ id, ...data }) => writes.update(`languages/${id}`, data)));
  }
}
