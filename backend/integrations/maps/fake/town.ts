import type { LatLng } from '#domain/places/geocoding';

export const metresOfBlock = 300;

/** In blocks, eastwards and southwards from the town's north-western corner. */
export type Point = readonly [x: number, y: number];

export interface Area {
  name: string;
  pincode: string;
  corner: Point;
}

/** A street runs through one area, straight until the town's bends are added. */
export interface Street {
  name: string;
  area: string;
  pincode: string;
  /** The two that cross in the middle of an area go on into the next one. */
  isMain: boolean;
  from: Point;
  to: Point;
  houses: number;
}

/** The town is a square, and so is each of its areas. */
export const townSide = 16;
export const areaSide = 4;

const area = (name: string, pincode: string, corner: Point, ...streets: readonly string[]) => ({
  name,
  pincode,
  corner,
  streets,
});

/** The two squares that are missing, and the two below them, are water. */
const areas = [
  area('Marine Drive', '682031', [4, 0], 'Shanmugham Road', 'High Court Road', 'Broadway', 'Pier Road'),
  area('Kaloor', '682017', [8, 0], 'Banerji Road', 'Stadium Road', 'Ashoka Road', 'Orchid Lane'),
  area('Edappally', '682024', [12, 0], 'Toll Junction Road', 'Church Road', 'Bypass Road', 'Station Road'),
  area('Ernakulam', '682011', [4, 4], 'Market Road', 'Hospital Road', 'Park Avenue', 'Cloth Bazaar Road'),
  area('Kadavanthra', '682016', [8, 4], 'Canal Road', 'Mahatma Gandhi Road', 'School Lane', 'Mill Road'),
  area('Kakkanad', '682030', [12, 4], 'Infopark Road', 'Seaport Road', 'Civil Line Road', 'Hill Street'),
  area('Fort Kochi', '682001', [0, 8], 'Princess Street', 'Tower Road', 'Rose Street', 'Burgher Street'),
  area('Panampilly Nagar', '682036', [8, 8], 'Main Avenue', 'Central Road', 'Garden Road', 'Lily Street'),
  area('Vyttila', '682019', [12, 8], 'Sahodaran Ayyappan Road', 'Hub Road', 'Ponnurunni Road', 'Lake Road'),
  area('Mattancherry', '682002', [0, 12], 'Palace Road', 'Jew Town Road', 'Pepper Street', 'Temple Street'),
  area('Thevara', '682013', [8, 12], 'Church Landing Road', 'College Road', 'Ferry Road', 'Jasmine Lane'),
  area('Thripunithura', '682301', [12, 12], 'Museum Road', 'Statue Road', 'Music Road', 'Lamp Street'),
];

/** Where an area's streets lie in it, in the order of their names. */
const courses: readonly { isMain: boolean; from: Point; to: Point }[] = [
  { isMain: true, from: [0, 2], to: [areaSide, 2] },
  { isMain: true, from: [2, 0], to: [2, areaSide] },
  { isMain: false, from: [0, 1], to: [areaSide, 1] },
  { isMain: false, from: [1, 0], to: [1, areaSide] },
];

export const plus = ([x, y]: Point, [east, south]: Point): Point => [x + east, y + south];

/** The town in which the shop is tried out: its addresses, pincodes, pins and distances fit together. */
export const town = {
  name: 'Kochi',
  state: 'Kerala',
  country: 'India',
  areas: areas as readonly Area[],
  streets: areas.flatMap(({ name: area, pincode, corner, streets }) =>
    courses.map(({ isMain, from, to }, index): Street => {
      const name = streets[index]!;
      return { name, area, pincode, isMain, from: plus(corner, from), to: plus(corner, to), houses: 120 };
    }),
  ),
};

const wave = (at: number, times: number, shift: number) =>
  Math.sin((2 * Math.PI * times * at) / townSide + shift);

/** No town was built with a ruler. The waves end as they begin, so that the town fits beside itself. */
export const bent = ([x, y]: Point): Point => [
  x + 0.55 * wave(y, 1, 0.4) + 0.22 * wave(y, 3, 1) + 0.25 * wave(x, 2, 2),
  y + 0.6 * wave(x, 1, 2.1) + 0.2 * wave(x, 3, 0.3) + 0.25 * wave(y, 2, 4),
];

export function houseInTown({ from, to, houses }: Street, house: number): Point {
  const way = (Math.min(Math.max(house, 1), houses) - 0.5) / houses;
  return bent([from[0] + (to[0] - from[0]) * way, from[1] + (to[1] - from[1]) * way]);
}

/**
 * The same town lies beside itself all over the world, so that whoever tries out the shop finds it under their own
 * feet. It is as large as one tile that makers of maps draw at this zoom level.
 */
export const townZoom = 13;
const blocksOfWorld = 2 ** townZoom * townSide;

/** The one that lies where Kochi does. */
const firstTown: Point = [5831 * townSide, 3867 * townSide];

/** In blocks from the north-western corner of the world's map. */
export function onMap({ lat, lng }: LatLng): Point {
  const northwards = Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI;
  return [((lng + 180) / 360) * blocksOfWorld, ((1 - northwards) / 2) * blocksOfWorld];
}

export function onEarth([x, y]: Point): LatLng {
  const northwards = 1 - (2 * y) / blocksOfWorld;
  const lat = (Math.atan(Math.sinh(northwards * Math.PI)) * 180) / Math.PI;
  const lng = (x / blocksOfWorld) * 360 - 180;
  return { lat: Number(lat.toFixed(6)), lng: Number(lng.toFixed(6)) };
}

export const houseAt = (street: Street, house: number): LatLng =>
  onEarth(plus(firstTown, houseInTown(street, house)));
