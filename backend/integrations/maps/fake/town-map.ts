import { endpoints } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { Route } from '#backend/http/route';
import { townTile } from './town-tile.ts';

/** Serves the town's map as makers of maps serve theirs. */
export const townMap: Route = {
  method: 'GET',
  path: endpoints.map,
  handle({ path }) {
    const [zoom, column, row] = /(\d+)\/(\d+)\/(\d+)\.svg$/.exec(path)?.slice(1).map(Number) ?? [];
    if (zoom === undefined || column === undefined || row === undefined)
      throw new ApiError('not-found', 'No such part of the map');
    return {
      headers: { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' },
      body: townTile(zoom, column, row),
    };
  },
};
