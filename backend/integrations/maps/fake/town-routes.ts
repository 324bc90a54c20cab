import type { DrivingRoute } from '#domain/places/directions';
import type { LatLng } from '#domain/places/geocoding';
import {
  addPoints,
  BLOCK_SIZE_METERS,
  bridgeSpans,
  toLatLng,
  toMapPoint,
  town,
  TOWN_SIDE_BLOCKS,
  warp,
  wrapOffset,
  type Point,
} from './town.ts';

/** Roads are a grid of nodes. A node's coordinates count steps instead of blocks, so they are integers. */
const STEPS_PER_BLOCK = 12;
const TOWN_SIDE_STEPS = TOWN_SIDE_BLOCKS * STEPS_PER_BLOCK;
const DIRECTIONS: readonly Point[] = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
];

/** A destination farther than this from every road is in the water. */
const MAX_ROAD_DISTANCE_BLOCKS = 1.5;
const SPEED_METERS_PER_SECOND = 6;

/** Identifies a node regardless of the copy of the town that it is in. */
const nodeKey = (node: Point) =>
  node.map(steps => ((steps % TOWN_SIDE_STEPS) + TOWN_SIDE_STEPS) % TOWN_SIDE_STEPS).join();
const nodePoint = ([x, y]: Point) => warp([x / STEPS_PER_BLOCK, y / STEPS_PER_BLOCK]);

const roadNodes = [...town.streets, ...bridgeSpans].flatMap(({ from: [x1, y1], to: [x2, y2] }) =>
  Array.from({ length: (x2 - x1 + y2 - y1) * STEPS_PER_BLOCK + 1 }, (_, step): Point => [
    x1 * STEPS_PER_BLOCK + Math.sign(x2 - x1) * step,
    y1 * STEPS_PER_BLOCK + Math.sign(y2 - y1) * step,
  ]),
);
const roadKeys = new Set(roadNodes.map(nodeKey));

/**
 * Returns the shortest route along the town's streets, or undefined if the destination is in the water. An origin in
 * a distant copy of the town counts as the same spot in the copy next to the destination.
 */
export function findTownRoute(from: LatLng, to: LatLng): DrivingRoute | undefined {
  const destination = findNearestNode(to);
  if (destination.distance > MAX_ROAD_DISTANCE_BLOCKS) return undefined;
  const nodes = findShortestPath(findNearestNode(from).node, destination.node);
  if (!nodes) return undefined;
  const distanceMeters = ((nodes.length - 1) * BLOCK_SIZE_METERS) / STEPS_PER_BLOCK;
  return {
    path: nodes.map(node => toLatLng(addPoints(destination.townCorner, nodePoint(node)))),
    distanceMeters,
    durationSeconds: Math.round(distanceMeters / SPEED_METERS_PER_SECOND),
  };
}

/** `townCorner` is the corner of the copy of the town in which the node was found. */
function findNearestNode(position: LatLng): { node: Point; distance: number; townCorner: Point } {
  const [x, y] = toMapPoint(position);
  return roadNodes
    .map(node => {
      const [nodeX, nodeY] = nodePoint(node);
      const [east, south] = [wrapOffset(nodeX - x), wrapOffset(nodeY - y)];
      const townCorner: Point = [x + east - nodeX, y + south - nodeY];
      return { node, distance: Math.hypot(east, south), townCorner };
    })
    .reduce((nearest, each) => (each.distance < nearest.distance ? each : nearest));
}

/** Breadth-first search. It starts at `to`, so that the path ends in that node's copy of the town. */
function findShortestPath(from: Point, to: Point): Point[] | undefined {
  interface Step {
    node: Point;
    next?: Step;
  }
  const visited = new Map<string, Step>([[nodeKey(to), { node: to }]]);
  // Iterating a Map also visits the entries that are added meanwhile, so it serves as the queue.
  for (const step of visited.values())
    for (const direction of DIRECTIONS) {
      const node = addPoints(step.node, direction);
      const key = nodeKey(node);
      if (roadKeys.has(key) && !visited.has(key)) visited.set(key, { node, next: step });
    }
  const path: Point[] = [];
  for (let step = visited.get(nodeKey(from)); step; step = step.next) path.push(step.node);
  return path.length ? path : undefined;
}
