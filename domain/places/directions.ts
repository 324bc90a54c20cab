import type { LatLng } from './geocoding.ts';

export interface DrivingRoute {
  /** The roads to take. Starts and ends at the points on a road that are nearest to the origin and destination. */
  path: readonly LatLng[];
  distanceMeters: number;
  durationSeconds: number;
}

/** `ZERO_RESULTS`: no road leads there. `UNKNOWN_ERROR`: the request failed, and may succeed later. */
export type DirectionsResponse =
  { status: 'OK'; route: DrivingRoute } | { status: 'ZERO_RESULTS' | 'UNKNOWN_ERROR' };
