import type { LatLng } from '#domain/places/geocoding';

const radiusOfEarth = 6371;
const radians = (degrees: number) => (degrees * Math.PI) / 180;
const bend = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2;

/** As the crow flies. */
export function haversineKm(one: LatLng, other: LatLng): number {
  const eastwards = Math.cos(radians(one.lat)) * Math.cos(radians(other.lat)) * bend(other.lng - one.lng);
  return 2 * radiusOfEarth * Math.asin(Math.sqrt(bend(other.lat - one.lat) + eastwards));
}
