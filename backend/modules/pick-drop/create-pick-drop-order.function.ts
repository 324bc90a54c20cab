import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import {
  MAX_PACKAGE_DETAILS_CHARACTERS,
  MAX_PACKAGE_WEIGHT_KG,
  PICK_DROP_ORDERS,
  type PickDropOrder,
  type PickDropResult,
} from '#domain/pick-drop/pick-drop-order';
import { pickDropPrice } from '#domain/pick-drop/pick-drop-price';
import { hasPickupPassed, parsePickupTime } from '#domain/pick-drop/pickup-time';
import { readSettings } from '#domain/settings/read-settings';
import { acceptsOrders } from '#domain/settings/shop-offer';
import { isShopper } from '#backend/engine/access/caller';
import { idSchema, positionSchema, textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { debitWallet } from '../wallet/debit.ts';
import { chooseAgent } from './choose-agent.ts';
import { distanceCharge, loadPickDropSettings } from './distance-charge.ts';
import { describePickDrop, pickDropDebitId } from './pick-drop.triggers.ts';

const stopSchema = positionSchema.extend({ address: textSchema.trim().min(1) });

/** Prices a job again, then debits the wallet and creates the job in one transaction. */
export const createPickDropOrder = callable({
  name: 'pickDrop-createOrder',
  allow: isShopper,
  input: z.object({
    requestId: idSchema.max(40),
    pickup: stopSchema.extend({ date: z.string().min(1).max(40), time: z.string().min(1).max(40) }),
    drop: stopSchema,
    packageDetails: z.string().trim().max(MAX_PACKAGE_DETAILS_CHARACTERS),
    weightType: z.enum(['less_than', 'more_than']),
    weight: z.number().min(0).max(MAX_PACKAGE_WEIGHT_KG),
    cost: z.number().positive(),
  }),
  run: async ({ requestId, weightType: _, cost, ...job }, context): Promise<PickDropResult> => {
    const { uid } = context.caller;
    const id = `${uid}-${requestId}`;
    const settings = await loadPickDropSettings(context);
    const { timeZone } = await context.backend.environment();
    const charge = await distanceCharge(job, settings, context);
    const price = pickDropPrice(job, charge, settings);

    return context.backend.store.transaction(async tx => {
      if (await tx.read(`${PICK_DROP_ORDERS}/${id}`)) return 'created';
      if (!acceptsOrders(await readSettings(tx, 'settings/store'))) return 'shop-closed';
      const pickupAt = parsePickupTime(job.pickup, timeZone);
      if (!pickupAt) throw new ApiError('invalid', 'Invalid pickup time');
      if (hasPickupPassed(pickupAt, tx.now)) return 'pickup-time-passed';
      if (price !== cost) return 'price-changed';
      const user = await tx.read(`users/${uid}`);
      if (!user || (user.wallet?.balance ?? 0) < cost) return 'insufficient-balance';

      const orderNumber = await tx.nextCounter('pickDropOrders');
      const message = await describePickDrop(orderNumber, uid, tx);
      await debitWallet(uid, { id: pickDropDebitId(id), from: 'balance', amount: cost, message }, tx);
      const agentId = await chooseAgent(uid, tx);
      await tx.set(`${PICK_DROP_ORDERS}/${id}`, {
        ...job,
        orderId: orderNumber,
        user: { id: uid, name: user.name },
        delivery: { cost, ...(agentId && { agentId }) },
        status: 'pending',
        payment: { completed: true, mode: 'wallet', details: {} },
        createdAt: tx.now,
      } satisfies PickDropOrder);
      return 'created';
    });
  },
});
