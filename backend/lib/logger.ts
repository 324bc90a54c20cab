import { RateLimiter, minutes } from './rate-limiter.ts';

const now = () => new Date().toISOString();

const describe = (part: unknown) => (part instanceof Error ? describeError(part) : part);

/** The backend's log. Writes to the console, with the time and the level at the start of each entry. */
export const logger = {
  info: (...parts: unknown[]): void => console.log(now(), 'INFO', ...parts.map(describe)),
  warn: (...parts: unknown[]): void => console.warn(now(), 'WARN', ...parts.map(describe)),
  error: (...parts: unknown[]): void => console.error(now(), 'ERROR', ...parts.map(describe)),
};

/**
 * Returns an error's stack trace, code and causes. The console would also print its other fields, and those of a
 * database error hold the rejected values: names, addresses, keys.
 */
function describeError(error: Error & { code?: string }): string {
  const causes = [error.cause, ...(error instanceof AggregateError ? (error.errors as unknown[]) : [])];
  return [
    error.stack ?? String(error),
    ...(error.code ? [`    code: ${error.code}`] : []),
    ...causes.filter(cause => cause instanceof Error).map(cause => `  caused by ${describeError(cause)}`),
  ].join('\n');
}

type Details = Readonly<Record<string, string | number | boolean | readonly string[] | undefined>>;

/** Logs an event that an operator may have to trace. JSON keeps client input from forging lines. Pass no secrets. */
export const logSecurityEvent = (event: string, details: Details): void =>
  logger.info(`[security] ${event}`, JSON.stringify(details));

const throttle = new RateLimiter(1, minutes(1));

/** Logs the same event at most once a minute, for events with which a client could fill the disk. */
export function logRepeatableEvent(event: string, details: Details): void {
  if (throttle.tryConsume(event + JSON.stringify(details))) logSecurityEvent(event, details);
}
