import { Component, computed, inject, signal } from '@angular/core';
import { deliveryDates } from '#domain/delivery/delivery-dates';
import { isOfferedToStaff } from '#domain/settings/shop-offer';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { pincodeKeyboard } from '#domain/delivery/typed-pincode';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { weekdayOptions } from '#app/components/admin/weekday-options';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import {
  blankPincode,
  createDeliveryDefaults,
  deliveryRules,
  toChanges,
  toForm,
  toSettings,
  type DeliveryForm,
} from './delivery-form.ts';
import { ManageSlotsComponent } from './manage-slots.component.ts';

/** Delivery charges, schedule and pincodes. */
@Component({
  selector: 'app-delivery-settings',
  imports: [ADMIN_KIT, ManageSlotsComponent],
  templateUrl: './delivery-settings.page.html',
})
export default class DeliverySettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly clock = inject(ServerClock);
  private readonly bus = screenBus('delivery-settings-page');
  private readonly stored = signal<Partial<DeliverySettings>>({});

  protected readonly environment = inject(ConfigService).environment;
  protected readonly pincodeKeyboard = pincodeKeyboard(this.environment.currencyCode);
  protected readonly blankPincode = blankPincode;
  protected readonly days = weekdayOptions();

  protected readonly editor = new Editor({
    defaults: createDeliveryDefaults(),
    rules: deliveryRules,
    save: (changes, _, loaded): Promise<boolean> => this.save(changes, loaded),
    savedText: 'DELIVERY_SETTINGS.delivery_data_saved_successfully',
  });

  /** The days that customers are offered, so unsaved edits do not count. */
  protected readonly scheduledDates = computed(
    () => deliveryDates(this.stored(), this.clock.now(), this.environment.timeZone).days,
  );
  protected readonly schedule = computed(() =>
    this.editor.form
      .timeSchedules()
      .value()
      .filter(({ start, end }) => start && end),
  );

  protected readonly offersDistanceCharge = computed(() =>
    isOfferedToStaff(this.environment.isDeliveryBasedKm, this.stored().isKmBasedDelivery),
  );
  protected readonly offersWeightCharge = computed(() =>
    isOfferedToStaff(this.environment.isDeliveryBasedOnWeight, this.stored().deliveryByWeight?.active),
  );

  constructor() {
    this.bus.on('delivery-settings:publishDeliverySettingsData', settings => {
      this.stored.set(settings);
      this.editor.load(toForm(settings));
    });
    this.load();
  }

  protected load(): void {
    this.bus.publish('delivery-settings:getDeliverySettingsData');
  }

  private async save(changes: Partial<DeliveryForm>, loaded: DeliveryForm): Promise<boolean> {
    const isSaved = await this.actions.send(
      'delivery-settings:saveDeliverySettings',
      toChanges(changes, loaded),
    );
    if (isSaved) this.stored.update(settings => ({ ...settings, ...toSettings(changes) }));
    return isSaved;
  }
}
