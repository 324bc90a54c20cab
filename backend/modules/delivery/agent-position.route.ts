import { Hono } from 'hono';
import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { endpoints } from '#domain/cloud/protocol';
import { agentPositionPath } from '#domain/delivery/agent-position';
import type { BackendContext } from '#backend/context';
import { isDeliveryAgent } from '#backend/engine/access/caller';
import { readBody, type HttpEnv } from '#backend/http/request';
import { minutes, RateLimiter } from '#backend/lib/rate-limiter';
import { authenticate } from '#backend/services/auth/authenticate';

const MAX_BODY_BYTES = 1_000;
/** An app in the background cannot renew its token, and an agent may navigate with another app for a whole day. */
const TOKEN_GRACE_MS = minutes(24 * 60);
const rateLimiter = new RateLimiter(30, minutes(1));

const positionSchema = z.object({
  latitude: z.number().min(-90).max(90),
  longitude: z.number().min(-180).max(180),
});

/** Saves the position of an agent whose app is in the background, where it has no WebSocket for long. */
export const agentPositionRoute = (backend: BackendContext) =>
  new Hono<HttpEnv>().post(endpoints.agentPosition, async c => {
    const caller = await authenticate(c.req.header('Authorization'), backend, TOKEN_GRACE_MS);
    if (!isDeliveryAgent(caller)) throw new ApiError('denied');
    if (!rateLimiter.tryConsume(caller.uid)) throw new ApiError('too-many');
    const position = parsePosition(await readBody(c, MAX_BODY_BYTES));
    await backend.store.transaction(tx =>
      tx.merge(agentPositionPath(caller.uid), { ...position, reportedAt: tx.now }),
    );
    return c.body(null, 204);
  });

function parsePosition(body: string) {
  try {
    return positionSchema.parse(JSON.parse(body));
  } catch {
    throw new ApiError('invalid');
  }
}
