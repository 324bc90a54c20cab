import { newId } from './new-id.ts';

/** After this time, the same request counts as a new one: its sender has seen what became of the first. */
const RETRY_WINDOW_MS = 10 * 60_000;

/** Gives a request the same idempotency key until it is answered, so that a retry after a lost response counts once. */
export class UnconfirmedRequests {
  private readonly attempts = new Map<string, { key: string; at: number }>();

  async send<Result>(request: readonly unknown[], run: (key: string) => Promise<Result>): Promise<Result> {
    const name = JSON.stringify(request);
    const last = this.attempts.get(name);
    const at = Date.now();
    const key = last && at - last.at < RETRY_WINDOW_MS ? last.key : newId();
    this.attempts.set(name, { key, at });
    const result = await run(key);
    this.attempts.delete(name);
    return result;
  }
}
