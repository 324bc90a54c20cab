/*
 * Loads the pop-up's settings, edits them and sends back the changes. The constructor subscribes
 * to the data and requests it; until the editor has loaded, the template shows a loading state
 * whose retry repeats the request. The form rules tie the banner to the active switch.
 */
import { Component, inject } from '@angular/core';
import { createLink } from '#domain/links/link-kind';
import type { PromoPopup } from '#domain/promo/promo-popup';
import { screenBus } from '#app/bus/screen-bus';
import { LinkFieldComponent } from '#app/components/admin/form/link-field.component';
import { requireImageWhile } from '#app/components/admin/form/require-image';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';

/** Edits the pop-up that customers see when the app starts. */
@Component({
  selector: 'app-promo-popup-settings',
  imports: [ADMIN_KIT, LinkFieldComponent],
  template: `
    <app-admin-page heading="PROMO_POPUP_SETTINGS.header_text" backTo="all-settings">
      @if (editor.loaded()) {
        <app-section>
          <app-switch-field label="PROMO_POPUP_SETTINGS.active" [formField]="editor.form.active" />
          <app-image-field
            class="full"
            label="PROMO_POPUP_SETTINGS.banner"
            uploadLabel="SHARED.upload"
            [formField]="editor.form.banner"
          />
        </app-section>
        <app-section>
          <app-link-field
            label="PROMO_POPUP_SETTINGS.link_with"
            without="membership"
            [formField]="editor.form.link"
          />
        </app-section>
      } @else {
        <app-loading-state for="promo-popup:getPopupData" (retry)="load()" />
      }
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class PromoPopupSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('promo-popup-settings-page');

  /**
   * All fields are required here, so the defaults must name each one. The time of the last update
   * is left out because it is not edited on this page.
   */
  protected readonly editor = new Editor<Required<Omit<PromoPopup, 'lastUpdatedAt'>>>({
    defaults: { active: false, banner: { url: '' }, link: createLink('none') },
    // Takes the switch as well as the banner, so that a pop-up can be saved without an image while
    // it is off.
    rules: form => requireImageWhile(form.active, form.banner, 'PROMO_POPUP_SETTINGS.upload_banner_msg'),
    save: changes => this.actions.send('promo-popup:savePopup', changes),
    savedText: 'PROMO_POPUP_SETTINGS.data_saved_msg',
  });

  constructor() {
    // Subscribed before the request below, so that even an immediate answer is received.
    this.bus.on('promo-popup:publishPopupData', popup => this.editor.loadSettings(popup));
    this.load();
  }

  /**
   * Returns nothing; the answer comes through the handler in the constructor. This is why the
   * retry button can call it again without subscribing twice.
   */
  protected load(): void {
    this.bus.publish('promo-popup:getPopupData');
  }
}
