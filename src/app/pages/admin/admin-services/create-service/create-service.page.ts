/*
 * Fills one form for both a new and a stored service, depending on whether the navigation state
 * holds a service. A stored one is shown from that state and then loaded again by its document
 * path. On saving, the editor hands over the changes, the full value and the loaded value, and the
 * page turns them into either a complete new service or only the differences.
 */
import { Component, inject } from '@angular/core';
import { RegionFieldComponent } from '#app/components/admin/form/region-field.component';
import { RichTextFieldComponent } from '#app/components/admin/form/rich-text-field.component';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { regionOptions } from '#app/components/admin/region-options';
import { weekdayOptions } from '#app/components/admin/weekday-options';
import { newId } from '#app/platform/cloud/new-id';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { navigationState } from '#app/platform/navigation/navigation-state';
import {
  serviceDefaults,
  serviceRules,
  toChanges,
  toForm,
  toSchedule,
  type ServiceForm,
} from './service-form.ts';

/** Creates or edits one service. */
@Component({
  selector: 'app-create-service',
  imports: [ADMIN_KIT, RegionFieldComponent, RichTextFieldComponent],
  templateUrl: './create-service.page.html',
})
export default class CreateServicePage {
  private readonly actions = inject(AdminActions);
  /**
   * Undefined when the page was opened to create a service. The rest of the class uses this to
   * tell the two cases apart.
   */
  protected readonly serviceData = navigationState<'create-service'>()?.serviceData;
  protected readonly regions = regionOptions();
  protected readonly days = weekdayOptions();
  /** Fixed up front, so that retrying after a failed upload does not create a second service. */
  private readonly serviceId = this.serviceData?.id ?? newId();

  protected readonly editor = new Editor<ServiceForm>({
    defaults: serviceDefaults,
    rules: serviceRules,
    save: (changes, value, loaded) => this.saveService(changes, value, loaded),
    savedText: 'CREATE_SERVICE.service_saved_successfully',
    returnTo: 'all-services',
  });

  constructor() {
    // The copy from the list fills the form without waiting. It can be older than the stored
    // document, so the next line asks for the current one, converted by the same function.
    this.editor.load(this.serviceData && toForm(this.serviceData));
    if (this.serviceData) void this.editor.loadCurrent(`services/${this.serviceId}`, toForm);
  }

  protected async deleteService(): Promise<void> {
    const deleted = await this.actions.delete({
      confirm: 'CREATE_SERVICE.are_you_sure_you_want_to_delete_this_service',
      progress: 'CREATE_SERVICE.deleting_service',
      run: () => this.actions.send('services-feature:deleteService', this.serviceId),
      done: 'CREATE_SERVICE.service_deleted_successfully',
    });
    // If the deletion did not go through, the page stays open with its form.
    if (deleted) await this.editor.close();
  }

  /**
   * The loaded value is the base that list and schedule edits are compared with. A label key as
   * the result names the message for a save that was not attempted.
   */
  private async saveService(
    changes: Partial<ServiceForm>,
    value: ServiceForm,
    loaded: ServiceForm,
  ): Promise<boolean | LabelKey> {
    // Checked for new services only; a stored one can be saved without this question.
    if (!this.serviceData && !(await this.regions.wereOffered())) return 'SHARED.select_region';
    // The banner is taken out because it travels as an argument of its own. A new service sends
    // all its fields and its creation time; an edit leaves the creation time alone.
    const { banner, ...service } = this.serviceData
      ? toChanges(changes, loaded)
      : { ...value, schedule: toSchedule(value.schedule), createdAt: new Date() };
    return this.actions.send('services-feature:saveService', service, banner, this.serviceId);
  }
}
