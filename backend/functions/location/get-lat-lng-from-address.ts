import { isSignedIn } from '../../documents/caller.ts';
import { record, text } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocoded } from './geocoded.ts';

export const getLatLngFromAddress = callable(
  'location-getLatLngFromAddress',
  isSignedIn,
  async (argument, { backend }) => {
    const { address, city, state, pincode } = record(argument);
    const whole = [address, city, state, pincode].map(part => text(part ?? '')).filter(part => part);
    return geocoded(backend.places.find(whole.join(', ')));
  },
);
