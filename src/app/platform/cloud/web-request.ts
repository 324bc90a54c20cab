import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';

/** For the few things that do not go over the WebSocket. Answers the JSON that came back. */
export async function webRequest<Answer>(
  address: string,
  token: string,
  time: number,
  body?: string,
): Promise<Answer> {
  try {
    const answer = await fetch(address, {
      method: body === undefined ? 'GET' : 'POST',
      headers: { Authorization: `Bearer ${token}` },
      body,
      signal: AbortSignal.timeout(time),
    });
    const content = (await answer.json()) as Answer & { refused: ErrorCode; text: string };
    if (answer.ok) return content;
    throw new ApiError(content.refused, content.text);
  } catch (error) {
    // No network, no answer in time, or a stranger's page in place of the backend.
    throw error instanceof ApiError ? error : new ApiError('unavailable');
  }
}
