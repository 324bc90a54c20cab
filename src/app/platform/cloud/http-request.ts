import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';

/** Sends an HTTP request, for the few calls that do not use the WebSocket. Returns the parsed JSON response. */
export async function httpRequest<Result>(
  url: string,
  token: string,
  timeoutMs: number,
  body?: string,
): Promise<Result> {
  try {
    const response = await fetch(url, {
      method: body === undefined ? 'GET' : 'POST',
      headers: { Authorization: `Bearer ${token}` },
      body,
      signal: AbortSignal.timeout(timeoutMs),
    });
    const content = (await response.json()) as Result & { error: ErrorCode; message: string };
    if (response.ok) return content;
    throw new ApiError(content.error, content.message);
  } catch (error) {
    // No network, a timeout, or a response that is not from the backend, such as a captive portal.
    throw error instanceof ApiError ? error : new ApiError('unavailable');
  }
}
