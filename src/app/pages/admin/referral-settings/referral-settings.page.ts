/*
 * Edits the settings of the referral program. They arrive over the bus after a request from the
 * constructor or the retry button, go into the editor and return as changes in a save message. The
 * form stays hidden until they have loaded. Both cashback amounts share one set of rules, while
 * the number of cashbacks has just an upper limit here.
 */
import { Component, inject } from '@angular/core';
import { max, validate } from '@angular/forms/signals';
import {
  MAX_CASHBACK_COUNT,
  MAX_REFERRAL_CASHBACK,
  type ReferralSettings,
} from '#domain/wallet/referral-settings';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';

/** Switches the referral program on or off and sets its cashback. */
@Component({
  selector: 'app-referral-settings',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page heading="REFERRAL_SETTINGS.header_text" backTo="all-settings">
      @if (editor.loaded()) {
        @let form = editor.form;
        <app-section>
          <app-switch-field label="REFERRAL_SETTINGS.active" [formField]="form.active" />
          <app-number-field
            money
            label="REFERRAL_SETTINGS.cashback_for_referrer"
            [formField]="form.referrerCashback"
          />
          <app-number-field
            money
            label="REFERRAL_SETTINGS.cashback_for_friends_who_sign_up"
            [formField]="form.friendCashback"
          />
          <app-number-field
            integer
            label="REFERRAL_SETTINGS.no_of_times_cashback_to_referrer"
            [formField]="form.cashbackCount"
          />
        </app-section>
      } @else {
        <app-loading-state for="referral:getReferralSettings" (retry)="load()" />
      }
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class ReferralSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('referral-settings-page');

  protected readonly editor = new Editor<ReferralSettings>({
    defaults: { active: false, referrerCashback: 0, friendCashback: 0, cashbackCount: 1 },
    rules: form => {
      // Has the kind of the built-in required error, but with a message of its own.
      const missing = { kind: 'required', message: 'REFERRAL_SETTINGS.provide_valid_details' };
      for (const cashback of [form.referrerCashback, form.friendCashback]) {
        // Tests for a truthy value, so 0 counts as missing, just like an empty field. The defaults
        // of 0 therefore have to be replaced before saving, while 1 passes.
        validate(cashback, ({ value }) => (value() ? undefined : missing));
        // Checked separately from the rule above: an amount over the limit is present, so this is
        // the rule that refuses it.
        max(cashback, MAX_REFERRAL_CASHBACK);
      }
      max(form.cashbackCount, MAX_CASHBACK_COUNT);
    },
    save: changes => this.actions.send('referral:saveSettings', changes),
    savedText: 'REFERRAL_SETTINGS.save_settings_msg',
  });

  constructor() {
    // Registered before the first request, since an answer without a handler would be lost.
    this.bus.on('referral:publishReferralSettings', settings => this.editor.load(settings));
    this.load();
  }

  protected load(): void {
    this.bus.publish('referral:getReferralSettings');
  }
}
