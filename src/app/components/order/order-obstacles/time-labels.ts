import type { TimeObstacle } from '#domain/order/order-obstacles';
import type { LabelKey } from '#app/platform/labels/label-keys';

/** What customers and staff read about a planned time that cannot be kept. */
export const timeLabels: Record<TimeObstacle, LabelKey> = {
  passed: 'SHARED.planned_time_passed',
  closed: 'SHARED.planned_time_closed',
};
