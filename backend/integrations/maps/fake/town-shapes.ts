import { bent, town, townSide, type Point, type Street } from './town.ts';

/** A line or a ground of the town's map, and the corners of the square that holds it. */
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
    bent([x1 + ((x2 - x1) * step) / steps, y1 + ((y2 - y1) * step) / steps]),
  );
  return shape(points, name);
}

/** Rounder than a rectangle and fuller than an ellipse. */
function ground([x, y]: Point, width: number, height: number): Shape {
  const steps = 90;
  const points = Array.from({ length: steps + 1 }, (_, step) => {
    const turn = (step / steps) * 2 * Math.PI;
    const [east, south] = [Math.cos(turn), Math.sin(turn)];
    const shore = 1 + 0.06 * Math.sin(turn * 3 + x);
    const reach = shore / Math.cbrt(Math.abs(east) ** 3 + Math.abs(south) ** 3);
    return bent([x + east * reach * width, y + south * reach * height]);
  });
  return shape(points);
}

/** Looks like chance, and is the same whenever the map is drawn. */
function chance(x: number, y: number): number {
  const mixed = Math.sin(x * 127.1 + y * 311.7) * 43758.5453;
  return mixed - Math.floor(mixed);
}

function* manyLanes(): Generator<Shape> {
  for (let after = 0; after < townSide; after += 0.5) {
    const share = after % 1 ? 0.4 : 0.85;
    for (let along = 0; along < townSide; along++) {
      if (chance(after, along) < share) yield road([after, along], [after, along + 1]);
      if (chance(along, after + 50) < share) yield road([along, after], [along + 1, after]);
    }
  }
}

const streetRoad = ({ from, to, name }: Street) => road(from, to, name);

export const mainStreets = town.streets.filter(({ isMain }) => isMain).map(streetRoad);
export const sideStreets = town.streets.filter(({ isMain }) => !isMain).map(streetRoad);
export const lanes = [...manyLanes()];
export const bridges = [road([0, 2], [4, 2]), road([4, 10], [8, 10])];
export const lakes = [ground([2, 4], 1.75, 3.6), ground([6, 12], 1.75, 3.6)];
export const parks = [
  ground([5.5, 1.5], 0.4, 0.4),
  ground([10.5, 9.5], 0.4, 0.4),
  ground([13.5, 5.5], 0.4, 0.4),
  ground([2.5, 13.5], 0.4, 0.4),
];
/** In the quarter of each area through which no street with a name runs. */
export const areaNames = town.areas.map(({ name, corner: [x, y] }) => shape([bent([x + 3, y + 2.6])], name));
