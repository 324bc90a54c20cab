import { serviceBus } from '#app/bus/service-bus';

/**
 * Returns a function whose concurrent callers share one request. After a sign-out, the next caller sends a new one, because the
 * connection drops the pending responses. Call this where a service is created.
 */
export function sharedRequest<Response>(send: () => Promise<Response>): () => Promise<Response> {
  let pending: Promise<Response> | undefined;
  serviceBus('shared-request').on('auth:signedOut', () => (pending = undefined));
  return () => {
    const request = (pending ??= send().finally(() => {
      if (pending === request) pending = undefined;
    }));
    return request;
  };
}
