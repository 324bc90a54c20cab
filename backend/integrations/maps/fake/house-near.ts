import type { LatLng } from '#domain/places/geocoding';
import { houseInTown, onEarth, onMap, town, townSide, type Street } from './town.ts';

/** In blocks. Further away from every house there is nothing but water. */
const reach = 1;

const houses = town.streets.flatMap(street =>
  Array.from({ length: street.houses }, (_, index) => {
    const house = index + 1;
    return { street, house, place: houseInTown(street, house) };
  }),
);

/** From one of the towns to the next, where that is nearer. */
const shortest = (blocks: number) => blocks - townSide * Math.round(blocks / townSide);

/** The house nearest to a position anywhere in the world. */
export function houseNear(position: LatLng): { street: Street; house: number; at: LatLng } | undefined {
  const [x, y] = onMap(position);
  let nearest: { street: Street; house: number; at: LatLng } | undefined;
  let nearestAway = reach;
  for (const { street, house, place } of houses) {
    const [east, south] = [shortest(place[0] - x), shortest(place[1] - y)];
    const away = Math.hypot(east, south);
    if (away > nearestAway) continue;
    nearestAway = away;
    nearest = { street, house, at: onEarth([x + east, y + south]) };
  }
  return nearest;
}
