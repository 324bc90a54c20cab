import { Refused } from '#domain/cloud/refused';
import type { GeocodingAnswer } from '../../places/places.ts';
import type { Call } from '../callable.ts';

/** Each look-up costs the shop money, so guests get none. */
export function requireSignedIn({ caller }: Call): void {
  if (!caller.uid) throw new Refused('signed-out', 'Only for people who are signed in');
}

/** Screens read `status`, so a service that fails answers in that form too. */
export async function geocoded(asking: Promise<GeocodingAnswer>): Promise<GeocodingAnswer> {
  try {
    return await asking;
  } catch (error) {
    console.error('The maps service failed:', error);
    return { status: 'UNKNOWN_ERROR', results: [] };
  }
}
