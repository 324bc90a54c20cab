import { sortWeekdays, weekdays } from '../time/weekdays.ts';
import type { DeliverySettings } from './delivery-settings.ts';

/** The English names of the weekdays on which the shop delivers: every day, unless its schedule names some. */
export function deliveryWeekdays({
  isDeliverySchedule,
  deliveryDays = [],
}: Partial<DeliverySettings> = {}): readonly string[] {
  const chosen = isDeliverySchedule === false ? [] : sortWeekdays(deliveryDays);
  return chosen.length ? chosen : weekdays;
}
