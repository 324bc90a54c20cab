import type { LatLng } from '#domain/places/geocoding';
import { housePoint, toLatLng, toMapPoint, town, wrapOffset, type Street } from './town.ts';

/** A position farther than this from every house is in the water. */
const MAX_DISTANCE_BLOCKS = 1;

const houses = town.streets.flatMap(street =>
  Array.from({ length: street.houses }, (_, index) => {
    const house = index + 1;
    return { street, house, point: housePoint(street, house) };
  }),
);

/** Returns the house nearest to a position anywhere in the world, or undefined on water. */
export function findNearestHouse(
  position: LatLng,
): { street: Street; house: number; at: LatLng } | undefined {
  const [x, y] = toMapPoint(position);
  let nearest: { street: Street; house: number; at: LatLng } | undefined;
  let nearestDistance = MAX_DISTANCE_BLOCKS;
  for (const { street, house, point } of houses) {
    const [east, south] = [wrapOffset(point[0] - x), wrapOffset(point[1] - y)];
    const distance = Math.hypot(east, south);
    if (distance > nearestDistance) continue;
    nearestDistance = distance;
    nearest = { street, house, at: toLatLng([x + east, y + south]) };
  }
  return nearest;
}
