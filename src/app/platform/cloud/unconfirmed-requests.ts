import { newId } from './new-id.ts';

/** Gives a request the same idempotency key until it is answered, so that a retry after a lost response counts once. */
export class UnconfirmedRequests {
  private readonly keys = new Map<string, string>();

  async send<Result>(request: readonly unknown[], run: (key: string) => Promise<Result>): Promise<Result> {
    const name = JSON.stringify(request);
    const key = this.keys.get(name) ?? newId();
    this.keys.set(name, key);
    const result = await run(key);
    this.keys.delete(name);
    return result;
  }
}
