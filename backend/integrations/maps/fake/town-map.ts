import { Hono } from 'hono';
import { endpoints } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { HttpEnv } from '#backend/http/request';
import { renderTownTile } from './town-tile.ts';

/** Serves the fake town's map tiles under the usual `{zoom}/{x}/{y}` URL scheme. */
export const mapTileRoute = new Hono<HttpEnv>().get(`${endpoints.map}*`, c => {
  const [zoom, column, row] = /(\d+)\/(\d+)\/(\d+)\.svg$/.exec(c.req.path)?.slice(1).map(Number) ?? [];
  if (zoom === undefined || column === undefined || row === undefined)
    throw new ApiError('not-found', 'Map tile not found');
  return c.body(renderTownTile(zoom, column, row), 200, {
    'Content-Type': 'image/svg+xml',
    'Cache-Control': 'public, max-age=86400',
  });
});
