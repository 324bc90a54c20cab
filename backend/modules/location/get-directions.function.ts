import { z } from 'zod';
import type { DirectionsResponse } from '#domain/places/directions';
import { isSignedIn } from '#backend/engine/access/caller';
import { positionSchema } from '../arguments.ts';
import { callable } from '../callable.ts';

export const getDirections = callable({
  name: 'location-getDirections',
  allow: isSignedIn,
  input: z.object({ origin: positionSchema, destination: positionSchema }),
  run: async ({ origin, destination }, { backend }): Promise<DirectionsResponse> => {
    const route = await backend.maps.directions(origin, destination);
    return route ? { status: 'OK', route } : { status: 'ZERO_RESULTS' };
  },
});
