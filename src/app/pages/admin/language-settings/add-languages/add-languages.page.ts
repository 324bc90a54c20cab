/*
 * Loads the languages over the bus into an editor, whose form gives each one a checkbox. The rows
 * as last received or saved stay in `stored`, and a save compares the form with them to find what
 * to send. That comparison goes by position, so both lists must keep the same order.
 */
import { Component, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** All languages that the app is translated into, with a checkbox for each one that the shop offers. */
@Component({
  selector: 'app-add-languages',
  imports: [ADMIN_KIT, EmptyStateComponent, TranslatePipe],
  template: `
    <app-admin-page heading="ADD_LANGUAGES.header_text" backTo="all-languages">
      @if (!editor.loaded()) {
        <app-loading-state for="language:getAvaialbleLanguages" (retry)="load()" />
      } @else if (editor.value().languages.length) {
        <div class="languages">
          @for (language of editor.form.languages; track language) {
            @let names = language().value();
            <label>
              <span>
                <strong>
                  <bdi [lang]="names.code">{{ names.langName }}</bdi>
                </strong>
                <small lang="en">{{ names.englishName }}</small>
              </span>
              <input type="checkbox" [formField]="language.isAdded" />
            </label>
          }
        </div>
      } @else {
        <app-empty-state
          icon="language-outline"
          [title]="'ADD_LANGUAGES.no_languages_available' | translate"
        />
      }
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
  styles: `
    .languages {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(10rem, 1fr));
      gap: var(--space-m);
    }
    label {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-s);
      padding: var(--space-m);
      border: 1px solid var(--color-divider);
      border-radius: var(--radius-m);
      background: var(--color-surface);
      cursor: pointer;
    }
    label:has(:checked) {
      border-color: var(--brand);
      background: var(--brand-soft);
    }
    small {
      display: block;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    input {
      flex: none;
      inline-size: 20px;
      block-size: 20px;
      margin: 0;
      accent-color: var(--brand-strong);
    }
  `,
})
export default class AddLanguagesPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('add-languages-page');
  /**
   * The baseline for the next save. It changes only together with a load of the form or after a
   * successful save.
   */
  private stored: readonly WithId<Language>[] = [];

  protected readonly editor = new Editor({
    defaults: { languages: [] as WithId<Language>[] },
    // The editor's own record of changes is ignored, because `save` works out the changed rows
    // itself.
    save: (_, { languages }) => this.save(languages),
    savedText: 'ADD_LANGUAGES.languages_saved_success_msg',
    returnTo: 'all-languages',
  });

  /**
   * The listener is registered before the request goes out, so that even an immediate answer
   * reaches it.
   */
  constructor() {
    this.bus.on('language:publishAvaialbleLanguages', languages => {
      // A late or repeated answer must not wipe ticks that are not saved yet. Form and baseline
      // both stay as they were, so they still match by index.
      if (this.editor.dirty()) return;
      // A missing key would have no form field.
      this.stored = languages.map(language => ({ ...language, isAdded: !!language.isAdded }));
      // The array is copied, but its rows are the same objects as in `stored`. The comparison in
      // `save` therefore relies on edits replacing a row, not mutating it.
      this.editor.load({ languages: [...this.stored] });
    });
    this.load();
  }

  /**
   * Runs on opening and again from the retry button of the loading state. The answer arrives
   * through the listener in the constructor.
   */
  protected load(): void {
    this.bus.publish('language:getAvaialbleLanguages');
  }

  /** Sends only the languages that were ticked or unticked, so that it keeps another person's changes. */
  private async save(languages: readonly WithId<Language>[]): Promise<boolean> {
    // With stored flags `[false, true, true]` and form flags `[true, true, false]`, the first and
    // third languages are sent. The third goes out with `isAdded: false`, which is how a removal
    // is told.
    const changed = languages.filter(({ isAdded }, index) => isAdded !== this.stored[index]?.isAdded);
    const isSaved = await this.actions.send('language:addLanguages', changed);
    // After a failure the old baseline stays, so the next attempt sends the same rows again. After
    // a success, unticking a language just added counts as a change.
    if (isSaved) this.stored = languages;
    return isSaved;
  }
}
