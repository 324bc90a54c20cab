import { number, record } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocoded, requireSignedIn } from './geocoded.ts';

export const getAddressFromLatLng = callable('location-getAddressFromLatLng', async (argument, call) => {
  requireSignedIn(call);
  const { lat, lng } = record(argument);
  const answer = await geocoded(call.backend.places.at({ lat: number(lat), lng: number(lng) }));
  return { ...answer, success: answer.status === 'OK' };
});
