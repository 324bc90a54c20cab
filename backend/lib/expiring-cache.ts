/** An in-memory cache that keeps the newest `maxEntries` values, each for `ttlMs`. Failures are not cached. */
export class ExpiringCache<Value> {
  private readonly maxEntries: number;
  private readonly ttlMs: number;
  private readonly entries = new Map<string, { value: Promise<Value>; expiresAt: number }>();

  constructor(maxEntries: number, ttlMs: number) {
    this.maxEntries = maxEntries;
    this.ttlMs = ttlMs;
  }

  get(key: string, load: () => Promise<Value>): Promise<Value> {
    const cached = this.entries.get(key);
    if (cached && cached.expiresAt > performance.now()) return cached.value;
    const value = load();
    value.catch(() => this.entries.delete(key));
    // A Map iterates in insertion order, so the first key is the oldest.
    this.entries.delete(key);
    if (this.entries.size >= this.maxEntries) this.entries.delete(this.entries.keys().next().value!);
    this.entries.set(key, { value, expiresAt: performance.now() + this.ttlMs });
    return value;
  }

  clear(): void {
    this.entries.clear();
  }
}
