import { bridgeSpans, warp, town, TOWN_SIDE_BLOCKS, type Point, type Street } from './town.ts';

/** A polyline or polygon on the town map. `from` and `to` are the corners of its bounding box. */
export interface Shape {
  points: readonly Point[];
  from: Point;
  to: Point;
  name: string;
}

function shape(points: readonly Point[], name = ''): Shape {
  const [xs, ys] = [points.map(([x]) => x), points.map(([, y]) => y)];
  return { name, points, from: [Math.min(...xs), Math.min(...ys)], to: [Math.max(...xs), Math.max(...ys)] };
}

function road([x1, y1]: Point, [x2, y2]: Point, name?: string): Shape {
  const steps = Math.ceil(Math.hypot(x2 - x1, y2 - y1) * 6);
  const points = Array.from({ length: steps + 1 }, (_, step) =>
    warp([x1 + ((x2 - x1) * step) / steps, y1 + ((y2 - y1) * step) / steps]),
  );
  return shape(points, name);
}

/** The outline of a lake or park: a superellipse with a slightly wavy edge. */
function blob([x, y]: Point, width: number, height: number): Shape {
  const steps = 90;
  const points = Array.from({ length: steps + 1 }, (_, step) => {
    const angle = (step / steps) * 2 * Math.PI;
    const [east, south] = [Math.cos(angle), Math.sin(angle)];
    const wobble = 1 + 0.06 * Math.sin(angle * 3 + x);
    const radius = wobble / Math.cbrt(Math.abs(east) ** 3 + Math.abs(south) ** 3);
    return warp([x + east * radius * width, y + south * radius * height]);
  });
  return shape(points);
}

/** Deterministic pseudo-random number in [0, 1), so that the map is the same every time it is drawn. */
function pseudoRandom(x: number, y: number): number {
  const mixed = Math.sin(x * 127.1 + y * 311.7) * 43758.5453;
  return mixed - Math.floor(mixed);
}

function* generateLanes(): Generator<Shape> {
  for (let across = 0; across < TOWN_SIDE_BLOCKS; across += 0.5) {
    const density = across % 1 ? 0.4 : 0.85;
    for (let along = 0; along < TOWN_SIDE_BLOCKS; along++) {
      if (pseudoRandom(across, along) < density) yield road([across, along], [across, along + 1]);
      if (pseudoRandom(along, across + 50) < density) yield road([along, across], [along + 1, across]);
    }
  }
}

const streetRoad = ({ from, to, name }: Street) => road(from, to, name);

export const mainStreets = town.streets.filter(({ isMain }) => isMain).map(streetRoad);
export const sideStreets = town.streets.filter(({ isMain }) => !isMain).map(streetRoad);
export const lanes = [...generateLanes()];
export const bridges = bridgeSpans.map(({ from, to }) => road(from, to));
export const lakes = [blob([2, 4], 1.75, 3.6), blob([6, 12], 1.75, 3.6)];
export const parks = [
  blob([5.5, 1.5], 0.4, 0.4),
  blob([10.5, 9.5], 0.4, 0.4),
  blob([13.5, 5.5], 0.4, 0.4),
  blob([2.5, 13.5], 0.4, 0.4),
];
/** Each label is placed in the quarter of its area that has no named street. */
export const areaLabels = town.areas.map(({ name, corner: [x, y] }) => shape([warp([x + 3, y + 2.6])], name));
