import { z } from 'zod';
import { isShopper } from '#backend/engine/access/caller';
import { positionSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { distanceCharge, loadPickDropSettings } from './distance-charge.ts';

/** Returns the distance part of a job's price. The rate comes from the stored settings, never from the client. */
export const getPickDropCost = callable({
  name: 'pickDrop-getPickDropCost',
  allow: isShopper,
  input: z.object({ obj: z.object({ pickup: positionSchema, drop: positionSchema }) }),
  run: async ({ obj }, context) => distanceCharge(obj, await loadPickDropSettings(context), context),
});
