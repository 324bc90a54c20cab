/*
 * Runs the backend with a clock that a test can set forward, for what happens at night. The embedded database reads the same
 * clock.
 */
const { now } = Date;
let aheadMs = 0;
Date.now = () => now() + aheadMs;
globalThis.Date = new Proxy(Date, {
  construct: (target, values) => Reflect.construct(target, values.length ? values : [target.now()]) as Date,
});
process.on('message', (time: number) => (aheadMs = time - now()));
process.channel?.unref();
await import('./run-backend.ts');

export {};
