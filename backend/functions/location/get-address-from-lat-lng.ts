import { isSignedIn } from '../../documents/caller.ts';
import { number, record } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocoded } from './geocoded.ts';

export const getAddressFromLatLng = callable(
  'location-getAddressFromLatLng',
  isSignedIn,
  async (argument, { backend }) => {
    const { lat, lng } = record(argument);
    const answer = await geocoded(backend.places.at({ lat: number(lat), lng: number(lng) }));
    return { ...answer, success: answer.status === 'OK' };
  },
);
