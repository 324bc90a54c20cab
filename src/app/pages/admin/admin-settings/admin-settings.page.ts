/*
 * Edits three stored documents in a single form. Each document arrives in its own message, in any
 * order, and is collected until the set is complete; then the editor is filled once. A save takes
 * the opposite way: the edited fields are split into three groups of changes and sent in one
 * message.
 */
import { Component, inject } from '@angular/core';
import type { StateCode } from '#domain/region/state-code';
import { screenBus } from '#app/bus/screen-bus';
import { RichTextFieldComponent } from '#app/components/admin/form/rich-text-field.component';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { ConfigService } from '#app/platform/config/config.service';
import { statesSignal } from '#app/services/shared/states-signal';
import { StateFieldComponent } from './state-field.component.ts';
import { storeRules, toChanges, toForm, type StoreDocuments, type StoreForm } from './store-form.ts';

/** The shop's details, invoice images, links and messages. */
@Component({
  selector: 'app-admin-settings',
  imports: [ADMIN_KIT, RichTextFieldComponent, StateFieldComponent],
  templateUrl: './admin-settings.page.html',
})
export default class AdminSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-settings-page');
  /**
   * Filled one key at a time by receive, and the source of the form's first value.
   */
  private readonly documents: StoreDocuments = {};

  protected readonly hasStates = statesSignal();
  protected readonly countryCode = inject(ConfigService).environment.defaultCountryCode;
  protected readonly editor = new Editor<StoreForm>({
    defaults: toForm({}, this.countryCode),
    rules: storeRules,
    save: async changes =>
      this.actions.send('admin-settings:saveSettingsData', ...(await toChanges(changes, this.countryCode))),
    savedText: 'ADMIN_SETTINGS.data_saved_successfully',
  });

  /**
   * The handlers are registered before the documents are requested, so that no answer can come too
   * early for them.
   */
  constructor() {
    this.bus.on('admin-settings:publishSettingsData', store => this.receive({ store }));
    this.bus.on('admin-settings:publishInvoiceData', invoice => this.receive({ invoice }));
    this.bus.on('admin-settings:publishAppData', app => this.receive({ app }));
    this.load();
  }

  protected load(): void {
    this.bus.publish('admin-settings:getSettingsData');
    this.bus.publish('admin-settings:getInvoiceData');
    this.bus.publish('admin-settings:getAppData');
  }

  /**
   * The name and the code change in one update, so the form never holds the name of one state with
   * the code of another.
   */
  protected setState({ state, code }: StateCode): void {
    this.editor.value.update(value => ({ ...value, state, stateCode: code }));
  }

  /** Opens the form when all three documents have arrived. */
  private receive(document: StoreDocuments): void {
    Object.assign(this.documents, document);
    // Counts different documents, not messages: store, store and invoice make 2, so the form stays
    // closed. Once it is open, a later message is still collected but no longer touches the form,
    // which would overwrite edits in progress.
    if (this.editor.loaded() || Object.keys(this.documents).length < 3) return;
    const value = toForm(this.documents, this.countryCode);
    // Comments are on by default only in this form, so the first save has to store that.
    const isFirstSave = !this.documents.store?.storeName;
    this.editor.load(isFirstSave ? { ...value, allowComment: undefined } : value);
  }
}
