import { z } from 'zod';
import { idSchema } from '../../arguments.ts';

const MAX_AMOUNT = 1e10;

export const amountSchema = z.number().min(0).max(MAX_AMOUNT);

const timeSchema = z.string().max(20);

/** Extracts the `OrderPaymentChoices` from an order record. */
export const orderChoicesSchema = z.object({
  id: idSchema,
  totalAmountToPaid: amountSchema,
  walletAmount: amountSchema.optional(),
  cashbackAmount: amountSchema.optional(),
  partialPayment: z.object({ status: z.boolean() }).optional(),
  scheduledDate: z.union([z.date(), z.string().max(100)]).optional(),
  scheduledTime: z.union([z.object({ start: timeSchema, end: timeSchema }), z.literal('')]).optional(),
});
