import { formatDate } from '@angular/common';
import { applyEach, hidden, max, required, validate, type SchemaFn } from '@angular/forms/signals';
import {
  MAX_DAYS_AHEAD,
  type DeliveryPincode,
  type DeliverySettings,
} from '#domain/delivery/delivery-settings';
import { splitPincodes } from '#domain/delivery/typed-pincode';
import type { Merged } from '#domain/cloud/document-types';
import { editRows } from '#domain/cloud/row-edits';
import { withDefaults } from '#domain/settings/read-settings';
import { editedFields } from '#app/components/admin/index';

export interface DeliveryForm extends Omit<
  DeliverySettings,
  'isStoreDelivery' | 'instantDelivery' | 'estimatedTime'
> {
  deliveryPincodes: readonly Required<DeliveryPincode>[];
}

export const blankPincode: Required<DeliveryPincode> = {
  pincode: '',
  cost: '0',
  active: true,
  minAmnt: null,
  freeDeliveryAmnt: null,
};

export const createDeliveryDefaults = (): DeliveryForm => ({
  ...withDefaults('features/delivery'),
  lastDeliveryTime: formatDate(Date.now(), 'hh:mm a', 'en'),
  deliveryPincodes: [],
});

export const deliveryRules: SchemaFn<DeliveryForm> = form => {
  // Hidden fields are not validated, so an error that cannot be seen never blocks a save.
  hidden(form.timeSchedules, { when: ({ valueOf }) => !valueOf(form.isDeliverySchedule) });
  hidden(form.lastDeliveryTime, {
    when: ({ valueOf }) => !valueOf(form.isDeliverySchedule) || !valueOf(form.allowSameDayDelivery),
  });
  required(form.lastDeliveryTime);
  hidden(form.maxDaysOfDelivery, { when: ({ valueOf }) => !valueOf(form.isDeliverySchedule) });
  max(form.maxDaysOfDelivery, MAX_DAYS_AHEAD);
  applyEach(form.timeSchedules, slot => {
    required(slot.start);
    required(slot.end);
  });
  applyEach(form.deliveryPincodes, row => {
    required(row.pincode);
    // Each pincode has a cost of its own. A list would match no address.
    validate(row.pincode, ({ value }) =>
      splitPincodes(String(value())).length > 1
        ? { kind: 'invalid', message: 'ADMIN_KIT.invalid' }
        : undefined,
    );
    required(row.cost);
  });
  // This message is too long for a table cell, so it is set on the list and shown in the save bar.
  validate(form.deliveryPincodes, ({ value }) =>
    value().some(({ pincode, cost }) => pincode === '' || cost === '')
      ? { kind: 'required', message: 'DELIVERY_SETTINGS.please_fill_all_the_data_msg' }
      : undefined,
  );
};

/** Stored rows may lack keys, and a missing key has no form field. */
export const toForm = ({
  deliveryPincodes,
  lastDeliveryTime,
  ...settings
}: DeliverySettings): Partial<DeliveryForm> => ({
  ...settings,
  lastDeliveryTime: lastDeliveryTime || undefined,
  deliveryPincodes: deliveryPincodes.map(row => ({ ...blankPincode, cost: '', ...row })),
});

/** Repairs the values that escape validation while they are hidden. */
export function toSettings<T extends Partial<DeliveryForm>>(form: T): T {
  const record = { ...form };
  if ('maxDaysOfDelivery' in record)
    record.maxDaysOfDelivery = Math.min(
      record.maxDaysOfDelivery || withDefaults('features/delivery').maxDaysOfDelivery,
      MAX_DAYS_AHEAD,
    );
  if ('minHrs' in record) record.minHrs ||= null;
  if (record.timeSchedules)
    record.timeSchedules = record.timeSchedules.filter(({ start, end }) => start && end);
  return record;
}

/** Returns the changes to the stored settings. */
export function toChanges(changes: Partial<DeliveryForm>, loaded: DeliveryForm): Merged<'features/delivery'> {
  const { deliveryPincodes, timeSchedules, deliveryDays, deliveryByWeight, ...others } = toSettings(changes);
  return {
    ...others,
    ...(deliveryByWeight && { deliveryByWeight: editedFields(deliveryByWeight, loaded.deliveryByWeight) }),
    ...(deliveryPincodes && {
      deliveryPincodes: editRows(loaded.deliveryPincodes, deliveryPincodes, 'pincode'),
    }),
    ...(timeSchedules && {
      timeSchedules: editRows(toSettings(loaded).timeSchedules, timeSchedules, 'start', 'end'),
    }),
    ...(deliveryDays && { deliveryDays: editRows(loaded.deliveryDays, deliveryDays) }),
  };
}
