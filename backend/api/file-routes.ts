import { Hono, type Context } from 'hono';
import { endpoints } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { BackendContext } from '#backend/context';
import { authenticate } from '#backend/services/auth/authenticate';
import { decodePath, readBody, type HttpEnv } from '#backend/http/request';
import { sendBytes, sendJson } from '#backend/http/response';
import { uploadRules } from '#backend/registry/uploads';
import { MAX_UPLOAD_BYTES, handleUpload } from '#backend/services/storage/upload';

const getFilePath = (c: Context<HttpEnv>) => decodePath(c).slice(endpoints.files.length);

/** Download and upload of stored files. */
export const fileRoutes = (backend: BackendContext) =>
  new Hono<HttpEnv>()
    .get(`${endpoints.files}*`, async c => {
      const file = await backend.files.read(getFilePath(c));
      if (!file) throw new ApiError('not-found', 'File not found');
      c.header('Cache-Control', 'public, max-age=31536000, immutable');
      // Knowing the URL is what grants access, so every origin is allowed, including the native apps.
      c.header('Access-Control-Allow-Origin', '*');
      c.header('Content-Security-Policy', "default-src 'none'; sandbox");
      return sendBytes(c, file.content, file.type);
    })
    .post(`${endpoints.files}*`, async c => {
      const caller = await authenticate(c.req.header('Authorization'), backend);
      const upload = {
        path: getFilePath(c),
        caller,
        size: Number(c.req.header('Content-Length')) || undefined,
        dataUrl: () => readBody(c, MAX_UPLOAD_BYTES),
      };
      return sendJson(c, await handleUpload(upload, uploadRules, backend));
    });
