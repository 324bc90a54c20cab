import { formatDate } from '@angular/common';
import { applyEach, hidden, max, required, validate, type SchemaFn } from '@angular/forms/signals';
import { deliversEverywhere } from '#domain/delivery/delivers-to';
import {
  MAX_DAYS_AHEAD,
  type DeliveryPincode,
  type DeliverySettings,
} from '#domain/delivery/delivery-settings';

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

const DEFAULT_MAX_DAYS = 14;

export const createDeliveryDefaults = (): DeliveryForm => ({
  defaultDeliveryAmt: '',
  freeDeliveryAmt: '',
  isStorePickup: false,
  storePickupCharges: '',
  isKmBasedDelivery: false,
  chargesPerKm: '',
  maxDeliveryOfKm: '',
  deliveryByWeight: { active: false, cost: 0, baseWeight: 0, baseCost: 0 },
  isDeliverySchedule: false,
  isDeliveryScheduleMandatory: false,
  deliveryDays: [],
  timeSchedules: [],
  maxDaysOfDelivery: DEFAULT_MAX_DAYS,
  minHrs: null,
  allowSameDayDelivery: false,
  lastDeliveryTime: formatDate(Date.now(), 'hh:mm a', 'en'),
  isAllowAllPincodes: true,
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
  ...settings
}: Partial<DeliverySettings> = {}): Partial<DeliveryForm> => ({
  ...settings,
  // Without the flag, a list of pincodes is a restriction. The default would lift it at the next save.
  ...(!deliversEverywhere({ ...settings, deliveryPincodes }) && { isAllowAllPincodes: false }),
  deliveryPincodes: deliveryPincodes?.map(row => ({ ...blankPincode, cost: '', ...row })),
});

export function toRecord(changes: Partial<DeliveryForm>): Partial<DeliveryForm> {
  const record = { ...changes };
  if ('maxDaysOfDelivery' in record)
    record.maxDaysOfDelivery = Math.min(record.maxDaysOfDelivery || DEFAULT_MAX_DAYS, MAX_DAYS_AHEAD);
  if ('minHrs' in record) record.minHrs ||= null;
  // Incomplete slots escape validation while the schedule is switched off.
  if (record.timeSchedules)
    record.timeSchedules = record.timeSchedules.filter(({ start, end }) => start && end);
  return record;
}
