import { z } from 'zod';
import { isSignedIn } from '#backend/engine/access/caller';
import { textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocodeSafely } from './geocode-safely.ts';

export const getLatLngFromAddress = callable({
  name: 'location-getLatLngFromAddress',
  allow: isSignedIn,
  input: z.object({
    address: textSchema.nullish(),
    city: textSchema.nullish(),
    state: textSchema.nullish(),
    pincode: textSchema.nullish(),
  }),
  run: async ({ address, city, state, pincode }, { backend }) => {
    const fullAddress = [address, city, state, pincode].filter(Boolean).join(', ');
    return geocodeSafely(backend.maps.geocode(fullAddress));
  },
});
