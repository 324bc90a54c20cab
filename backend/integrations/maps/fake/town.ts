import type { LatLng } from '#domain/places/geocoding';

export const BLOCK_SIZE_METERS = 300;

/** Blocks east and south of the town's north-west corner. */
export type Point = readonly [x: number, y: number];

interface Area {
  name: string;
  pincode: string;
  corner: Point;
}

/** A street within one area. It is straight until `warp` is applied. */
export interface Street {
  name: string;
  area: string;
  pincode: string;
  /** Main streets cross in the middle of an area and continue into the next area. */
  isMain: boolean;
  from: Point;
  to: Point;
  houses: number;
}

/** Side lengths in blocks. The town and its areas are squares. */
export const TOWN_SIDE_BLOCKS = 16;
const AREA_SIDE_BLOCKS = 4;

const area = (name: string, pincode: string, corner: Point, ...streets: readonly string[]) => ({
  name,
  pincode,
  corner,
  streets,
});

/** The four grid squares that are not listed are the two lakes. */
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

/** The positions of an area's streets relative to its corner, in the order of the street names. */
const streetLayout: readonly { isMain: boolean; from: Point; to: Point }[] = [
  { isMain: true, from: [0, 2], to: [AREA_SIDE_BLOCKS, 2] },
  { isMain: true, from: [2, 0], to: [2, AREA_SIDE_BLOCKS] },
  { isMain: false, from: [0, 1], to: [AREA_SIDE_BLOCKS, 1] },
  { isMain: false, from: [1, 0], to: [1, AREA_SIDE_BLOCKS] },
];

export const addPoints = ([x, y]: Point, [east, south]: Point): Point => [x + east, y + south];

/** The fictional sandbox town. Its addresses, pincodes, map pins and distances are consistent with each other. */
export const town = {
  name: 'Kochi',
  state: 'Kerala',
  country: 'India',
  areas: areas as readonly Area[],
  streets: areas.flatMap(({ name: area, pincode, corner, streets }) =>
    streetLayout.map(({ isMain, from, to }, index): Street => {
      const name = streets[index]!;
      return {
        name,
        area,
        pincode,
        isMain,
        from: addPoints(corner, from),
        to: addPoints(corner, to),
        houses: 120,
      };
    }),
  ),
};

/** The main streets that continue across the lakes. */
export const bridgeSpans: readonly { from: Point; to: Point }[] = [
  { from: [0, 2], to: [4, 2] },
  { from: [4, 10], to: [8, 10] },
];

const wave = (at: number, cycles: number, phase: number) =>
  Math.sin((2 * Math.PI * cycles * at) / TOWN_SIDE_BLOCKS + phase);

/** Distorts the grid so that streets look natural. The waves are periodic, so copies of the town join seamlessly. */
export const warp = ([x, y]: Point): Point => [
  x + 0.55 * wave(y, 1, 0.4) + 0.22 * wave(y, 3, 1) + 0.25 * wave(x, 2, 2),
  y + 0.6 * wave(x, 1, 2.1) + 0.2 * wave(x, 3, 0.3) + 0.25 * wave(y, 2, 4),
];

export function housePoint({ from, to, houses }: Street, house: number): Point {
  const fraction = (Math.min(Math.max(house, 1), houses) - 0.5) / houses;
  return warp([from[0] + (to[0] - from[0]) * fraction, from[1] + (to[1] - from[1]) * fraction]);
}

/**
 * The town repeats across the whole world, so that a tester's real position is always inside a copy of it. One copy
 * covers exactly one map tile at this zoom level.
 */
export const TOWN_ZOOM = 13;
const WORLD_SIDE_BLOCKS = 2 ** TOWN_ZOOM * TOWN_SIDE_BLOCKS;

/** Wraps an offset so that it points to the nearest copy of the town. */
export const wrapOffset = (blocks: number) =>
  blocks - TOWN_SIDE_BLOCKS * Math.round(blocks / TOWN_SIDE_BLOCKS);

/** The corner of the copy that lies at the real Kochi. */
const TOWN_ORIGIN: Point = [5831 * TOWN_SIDE_BLOCKS, 3867 * TOWN_SIDE_BLOCKS];

/** Projects a position (Web Mercator) to blocks from the north-west corner of the world map. */
export function toMapPoint({ lat, lng }: LatLng): Point {
  const mercatorY = Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI;
  return [((lng + 180) / 360) * WORLD_SIDE_BLOCKS, ((1 - mercatorY) / 2) * WORLD_SIDE_BLOCKS];
}

export function toLatLng([x, y]: Point): LatLng {
  const mercatorY = 1 - (2 * y) / WORLD_SIDE_BLOCKS;
  const lat = (Math.atan(Math.sinh(mercatorY * Math.PI)) * 180) / Math.PI;
  const lng = (x / WORLD_SIDE_BLOCKS) * 360 - 180;
  return { lat: Number(lat.toFixed(6)), lng: Number(lng.toFixed(6)) };
}

export const housePosition = (street: Street, house: number): LatLng =>
  toLatLng(addPoints(TOWN_ORIGIN, housePoint(street, house)));
