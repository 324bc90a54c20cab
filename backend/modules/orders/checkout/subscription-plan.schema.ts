import { z } from 'zod';
import { MAX_QTY_PER_DAY, planTypes } from '#domain/subscription/subscription-plan';
import { boundedArray } from '#backend/lib/bounded-array';
import { textSchema } from '../../arguments.ts';

const shortText = z.string().max(20);
const count = z.int().min(0);

/** The shape of a plan. `isPlanOffered` checks its numbers against each other and against the shop's limits. */
export const subscriptionPlanSchema = z.object({
  type: z.enum(planTypes),
  qtyPerDay: count.max(MAX_QTY_PER_DAY),
  deliveryDays: boundedArray(shortText, 7),
  deliveryDates: boundedArray(shortText, 31),
  totalWeeks: count,
  totalMonths: count,
  totalDeliveries: count,
  deliverySlot: z.object({ start: shortText, end: shortText }).partial().optional(),
  product: z.object({ variantValue: textSchema.optional() }).optional(),
});
