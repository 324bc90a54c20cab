import { isSignedIn } from '#backend/engine/access/caller';
import { number, record } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocodeSafely } from './geocode-safely.ts';

export const getAddressFromLatLng = callable(
  'location-getAddressFromLatLng',
  isSignedIn,
  async (argument, { backend }) => {
    const { lat, lng } = record(argument);
    const answer = await geocodeSafely(backend.places.reverseGeocode({ lat: number(lat), lng: number(lng) }));
    return { ...answer, success: answer.status === 'OK' };
  },
);
