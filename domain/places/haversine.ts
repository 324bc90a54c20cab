import type { LatLng } from './geocoding.ts';

const EARTH_RADIUS_KM = 6371;
const radians = (degrees: number) => (degrees * Math.PI) / 180;
const haversine = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2;

/** Returns the great-circle distance between two positions in kilometers. */
export function haversineKm(from: LatLng, to: LatLng): number {
  const longitudeTerm =
    Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * haversine(to.lng - from.lng);
  return 2 * EARTH_RADIUS_KM * Math.asin(Math.sqrt(haversine(to.lat - from.lat) + longitudeTerm));
}
