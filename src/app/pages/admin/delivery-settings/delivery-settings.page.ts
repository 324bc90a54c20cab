import { Component, computed, inject } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { ConfigService } from '#app/platform/config/config.service';
import { DateLocale } from '#app/platform/labels/date-locale';
import {
  blankPincode,
  createDeliveryDefaults,
  deliveryRules,
  toForm,
  toRecord,
  weekdays,
} from './delivery-form.ts';

/** Delivery charges, schedule and pincodes. */
@Component({
  selector: 'app-delivery-settings',
  imports: [ADMIN_KIT],
  templateUrl: './delivery-settings.page.html',
})
export default class DeliverySettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('delivery-settings-page');
  private readonly locale = inject(DateLocale).current;

  protected readonly environment = inject(ConfigService).environment;
  protected readonly blankPincode = blankPincode;
  protected readonly days = computed(() => {
    const { format } = new Intl.DateTimeFormat(this.locale(), { weekday: 'short' });
    return weekdays.map((id, index) => ({ id, name: format(new Date(2023, 0, 1 + index)) })); // starts on a Sunday
  });

  protected readonly editor = new Editor({
    defaults: createDeliveryDefaults(),
    rules: deliveryRules,
    save: changes =>
      this.actions.send(
        ['delivery-settings:saveDeliverySettings', toRecord(changes)],
        'delivery-settings:saveDeliverySettingsSuccess',
      ),
    savedText: 'DELIVERY_SETTINGS.delivery_data_saved_successfully',
  });

  constructor() {
    this.bus.on('delivery-settings:publishDeliverySettingsData', settings =>
      this.editor.load(toForm(settings)),
    );
    this.load();
  }

  protected load(): void {
    this.bus.publish('delivery-settings:getDeliverySettingsData');
  }
}
