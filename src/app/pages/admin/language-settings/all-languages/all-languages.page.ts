/*
 * Lists the added languages and lets staff reorder them, choose the default or delete one. Each
 * change goes out through `AdminActions` or the language service, and `announce` confirms a new
 * default or a deletion with a toast that names the language. The default language gets no row
 * actions, so it cannot be deleted here until another one takes its place. New languages are added
 * on a separate page.
 */
import { Component, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Dialogs } from '#app/services/dialogs/dialogs';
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
  private readonly dialogs = inject(Dialogs);
  private readonly service = inject(LanguageAdministration);
  private readonly labels = inject(LabelService);

  /**
   * The list asks for its rows with `request` and receives them on the `rows` topic, so no handler
   * in this class has to copy them.
   */
  protected readonly languages = new ResourceList({
    request: ['language:getAddedLanguages'],
    rows: 'language:publishAddedLanguages',
    // Saves a move: only the id of the moved language and its new sort value are passed on, not
    // the whole row.
    reorder: ({ id }, sortedAt) => this.service.updateLangPosition(id, sortedAt),
    oldestFirst: true,
  });

  /**
   * The result of the navigation is not needed, so `void` marks the promise as deliberately not
   * awaited.
   */
  protected openCatalog(): void {
    void this.navigation.navigateForward('add-languages');
  }

  protected async makeDefault(language: WithId<Language>): Promise<void> {
    // The rows go along with the id, because making one language the default also concerns the one
    // that was the default before.
    const isSaved = await this.actions.send('language:makeDefault', language.id, this.languages.visible());
    // `report` receives the outcome and decides whether to go on, so the success toast is skipped
    // when it returns false.
    if (this.actions.report(isSaved)) this.announce(language, 'ALL_LANGUAGES.make_default_success_msg');
  }

  /**
   * The delete request is wrapped in `run`, so `actions.delete` decides when it is sent. Nothing
   * is announced unless it resolves to a truthy value.
   */
  protected async deleteLang(language: WithId<Language>): Promise<void> {
    const isDeleted = await this.actions.delete({
      run: () => this.actions.send('language:deleteLang', language.id),
    });
    // The message contains the language name, so it is built here and not handed to
    // `actions.delete` as a fixed label.
    if (isDeleted) this.announce(language, 'ALL_LANGUAGES.delete_lang_success_msg');
  }

  /**
   * The template type admits exactly two labels, `ALL_LANGUAGES.make_default_success_msg` and
   * `ALL_LANGUAGES.delete_lang_success_msg`, so a mistyped key fails to compile. The toast shows
   * `langName`, while the row is titled with `englishName`.
   */
  private announce(
    { langName }: Language,
    label: `ALL_LANGUAGES.${'make_default' | 'delete_lang'}_success_msg`,
  ): void {
    void this.dialogs.presentToast(this.labels.get(label, { language: langName }), 2000, 'above-footer');
  }
}
