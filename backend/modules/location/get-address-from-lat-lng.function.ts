import { isSignedIn } from '#backend/engine/access/caller';
import { positionSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocodeSafely } from './geocode-safely.ts';

export const getAddressFromLatLng = callable({
  name: 'location-getAddressFromLatLng',
  allow: isSignedIn,
  input: positionSchema,
  run: async (position, { backend }) => {
    const response = await geocodeSafely(backend.maps.reverseGeocode(position));
    return { ...response, success: response.status === 'OK' };
  },
});
