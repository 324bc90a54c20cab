import { record, text } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocoded, requireSignedIn } from './geocoded.ts';

export const getLatLngFromAddress = callable('location-getLatLngFromAddress', async (argument, call) => {
  requireSignedIn(call);
  const { address, city, state, pincode } = record(argument);
  const whole = [address, city, state, pincode].map(part => text(part ?? '')).filter(part => part);
  return geocoded(call.backend.places.find(whole.join(', ')));
});
