/*
 * Loads the membership settings into an editor and sends back only what was changed. The form
 * rules guard the save, and `toSettings` turns form values into settings first.
 */
import { Component, inject } from '@angular/core';
import { editRows } from '#domain/cloud/row-edits';
import { activePageBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor, keepKeysOf } from '#app/components/admin/index';
import { emptyMembershipForm, membershipRules, toSettings } from './membership-form.ts';

/** The benefits and plans of the paid membership. Members keep the terms that they bought. */
@Component({
  selector: 'app-membership-settings',
  imports: [ADMIN_KIT],
  templateUrl: './membership-settings.page.html',
})
export default class MembershipSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = activePageBus('membership-settings-page');

  protected readonly editor = new Editor({
    defaults: emptyMembershipForm,
    rules: membershipRules,
    save: (changes, form, loaded) => {
      // Plans are compared by `months`, which the rules keep unique. Both sides pass through
      // `toSettings`, so an empty number is 0 in each and makes no false difference.
      const settings = toSettings(form);
      return this.actions.send('membership:saveMembershipSettings', {
        ...keepKeysOf(changes, settings),
        ...(changes.plans && { plans: editRows(toSettings(loaded).plans, settings.plans, 'months') }),
      });
    },
    savedText: 'MEMBERSHIP_SETTINGS.membership_data_saved',
  });

  /**
   * Ionic also calls this when a cached page is shown again, so the settings are read on each
   * visit.
   */
  ionViewWillEnter(): void {
    this.bus.on('membership:membershipSettings', settings => this.editor.loadSettings(settings));
    this.load();
  }

  protected load(): void {
    this.bus.publish('membership:getMembershipSettings');
  }
}
