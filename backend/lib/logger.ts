import { RateLimiter, minutes } from './rate-limiter.ts';

const now = () => new Date().toISOString();

/** The backend's log. Writes to the console, with the time at the start of each entry. */
export const logger = {
  info: (...parts: unknown[]): void => console.log(now(), ...parts),
  warn: (...parts: unknown[]): void => console.warn(now(), ...parts),
  error: (...parts: unknown[]): void => console.error(now(), ...parts),
};

type Details = Readonly<Record<string, string | number | boolean | readonly string[] | undefined>>;

/** Logs an event that an operator may have to trace. JSON keeps client input from forging lines. Pass no secrets. */
export const logSecurityEvent = (event: string, details: Details): void =>
  logger.info(`[security] ${event}`, JSON.stringify(details));

const throttle = new RateLimiter(1, minutes(1));

/** Logs the same event at most once a minute, for events with which a client could fill the disk. */
export function logRepeatableEvent(event: string, details: Details): void {
  if (throttle.tryConsume(event + JSON.stringify(details))) logSecurityEvent(event, details);
}
