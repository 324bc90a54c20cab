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

const limitLogThrottle = new RateLimiter(1, minutes(1));

/** Logs an exceeded limit, once a minute per limit and address, so that a flood cannot fill the disk. */
export function logExceededLimit(limit: string, ip: string, uid?: string): void {
  if (limitLogThrottle.tryConsume(`${limit} ${ip}`)) logSecurityEvent('limit exceeded', { limit, ip, uid });
}
