import { addresses } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import type { Backend } from '../backend.ts';
import { callerFrom } from '../identity/caller-from.ts';
import { json, type Route } from '../web/route.ts';
import { uploadPlaces } from './upload-places.ts';
import { largestUpload, takeUpload } from './upload.ts';

const placeIn = (path: string) => path.slice(addresses.files.length);

export const fileRoutes = (backend: Backend): Route[] => [
  {
    method: 'GET',
    path: addresses.files,
    async answer({ path }) {
      const file = await backend.files.open(placeIn(path));
      if (!file) throw new Refused('not-found', 'There is no such file');
      return {
        headers: {
          'Content-Type': file.type,
          'Cache-Control': 'public, max-age=31536000, immutable',
          // The address is the permission, also for the app in its phone shells.
          'Access-Control-Allow-Origin': '*',
          'Content-Security-Policy': "default-src 'none'; sandbox",
        },
        body: file.content,
      };
    },
  },
  {
    method: 'POST',
    path: addresses.files,
    async answer({ path, headers, body }) {
      const caller = await callerFrom(headers.authorization, backend);
      const dataUrl = async () => String(await body(largestUpload));
      return json(await takeUpload({ path: placeIn(path), caller, dataUrl }, uploadPlaces, backend));
    },
  },
];
