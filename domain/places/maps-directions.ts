import type { LatLng } from './geocoding.ts';

const format = (point: LatLng | string) =>
  encodeURIComponent(typeof point === 'string' ? point : `${point.lat},${point.lng}`);

/** A link to driving directions, by default from where the user is. Phones open it in their maps app. */
export const mapsDirectionsUrl = (destination: LatLng | string, origin?: LatLng): string =>
  `https://www.google.com/maps/dir/?api=1&travelmode=driving&destination=${format(destination)}` +
  (origin ? `&origin=${format(origin)}` : '');
