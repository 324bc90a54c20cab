import { isSignedIn } from '#backend/engine/access/caller';
import { record, text } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocodeSafely } from './geocode-safely.ts';

export const getLatLngFromAddress = callable(
  'location-getLatLngFromAddress',
  isSignedIn,
  async (argument, { backend }) => {
    const { address, city, state, pincode } = record(argument);
    const whole = [address, city, state, pincode].map(part => text(part ?? '')).filter(part => part);
    return geocodeSafely(backend.places.geocode(whole.join(', ')));
  },
);
