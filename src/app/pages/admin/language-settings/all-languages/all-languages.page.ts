import { Component, inject } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { NavController } from '#app/platform/ionic';
import { LanguageAdministration } from '#app/services/language/language-administration';

/** The languages that the shop offers, in the order in which customers see them. */
@Component({
  selector: 'app-all-languages',
  imports: [ADMIN_KIT, StatusChipComponent, TranslatePipe],
  template: `
    <app-admin-page menu heading="ALL_LANGUAGES.header_text" addLabel="SHARED.add" (add)="openCatalog()">
      <app-resource-list
        [list]="languages"
        emptyText="ALL_LANGUAGES.no_languages_added"
        emptyIcon="language-outline"
      >
        @for (language of languages.visible(); track language.id) {
          <app-resource-row
            [name]="language.englishName"
            [detail]="language.langName"
            [actions]="
              language.isDefault
                ? []
                : [
                    { label: 'ALL_LANGUAGES.make_default', run: () => makeDefault(language) },
                    { label: 'SHARED.delete', run: () => deleteLang(language), destructive: true },
                  ]
            "
          >
            @if (language.isDefault) {
              <app-status-chip tone="good">{{ 'ALL_LANGUAGES.default' | translate }}</app-status-chip>
            }
          </app-resource-row>
        }
      </app-resource-list>
    </app-admin-page>
  `,
  styles: `
    app-status-chip {
      align-self: center;
      margin-inline-end: var(--space-m);
    }
  `,
})
export default class AllLanguagesPage {
  private readonly actions = inject(AdminActions);
  private readonly navigation = inject(NavController);
  private readonly service = inject(LanguageAdministration);
  private readonly translate = inject(TranslateService);

  protected readonly languages = new ResourceList({
    request: ['language:getAddedLanguages'],
    rows: 'language:publishAddedLanguages',
    reorder: ({ id }, sortedAt) => this.service.updateLangPosition(id, sortedAt),
    oldestFirst: true,
  });

  protected openCatalog(): void {
    void this.navigation.navigateForward('add-languages');
  }

  protected async makeDefault(language: WithId<Language>): Promise<void> {
    const isSaved = await this.actions.send('language:makeDefault', language.id, this.languages.visible());
    this.actions.report(isSaved, this.describe(language, 'ALL_LANGUAGES.make_default_success_msg'));
  }

  protected deleteLang(language: WithId<Language>): void {
    void this.actions.delete({
      run: () => this.actions.send('language:deleteLang', language.id),
      done: this.describe(language, 'ALL_LANGUAGES.delete_lang_success_msg'),
    });
  }

  /** These labels are the rest of a sentence that starts with the language's name. */
  private describe({ langName }: Language, label: string): string {
    return `${langName} ${this.translate.instant(label) as string}`;
  }
}
