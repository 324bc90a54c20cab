import { endpoints } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { BackendContext } from '#backend/context';
import { authenticate } from '#backend/services/auth/authenticate';
import { json, type Route } from '#backend/http/route';
import { uploadRules } from '#backend/registry/uploads';
import { MAX_UPLOAD_BYTES, handleUpload } from '#backend/services/storage/upload';

const placeIn = (path: string) => path.slice(endpoints.files.length);

export const fileRoutes = (backend: BackendContext): Route[] => [
  {
    method: 'GET',
    path: endpoints.files,
    async handle({ path }) {
      const file = await backend.files.read(placeIn(path));
      if (!file) throw new ApiError('not-found', 'There is no such file');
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
    path: endpoints.files,
    async handle({ path, headers, body }) {
      const caller = await authenticate(headers.authorization, backend);
      const dataUrl = async () => String(await body(MAX_UPLOAD_BYTES));
      return json(await handleUpload({ path: placeIn(path), caller, dataUrl }, uploadRules, backend));
    },
  },
];
