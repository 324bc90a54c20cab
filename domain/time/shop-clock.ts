/*
 * Days, hours and deals use the shop's time zone, regardless of where client and server are.
 */

const formatters = new Map<string, Intl.DateTimeFormat>();

function getFormatter(timeZone: string): Intl.DateTimeFormat {
  const cached = formatters.get(timeZone);
  if (cached) return cached;
  const format = new Intl.DateTimeFormat('en-CA', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    second: '2-digit',
  });
  formatters.set(timeZone, format);
  return format;
}

/** Returns a function that writes a day in English, in the shop's time zone. It keeps its formats, which are slow to create. */
export function createDayFormat(
  options: Intl.DateTimeFormatOptions,
): (day: Date, timeZone: string) => string {
  const formats = new Map<string, Intl.DateTimeFormat>();
  return (day, timeZone) => {
    const format = formats.get(timeZone) ?? new Intl.DateTimeFormat('en-US', { ...options, timeZone });
    formats.set(timeZone, format);
    return Number.isNaN(day.getTime()) ? 'Invalid Date' : format.format(day);
  };
}

/** Returns the date and time in the shop's time zone: "2026-12-21" and "09:05". */
export function toShopTime(at: Date, timeZone: string): { day: string; time: string } {
  const parts = Object.fromEntries(
    getFormatter(timeZone)
      .formatToParts(at)
      .map(({ type, value }) => [type, value]),
  );
  return {
    day: `${parts['year']}-${parts['month']}-${parts['day']}`,
    time: `${parts['hour']}:${parts['minute']}`,
  };
}

const DAY_MS = 24 * 60 * 60_000;

/**
 * Converts a date and time in the shop's time zone to a timestamp. Malformed input gives an invalid date. In spring, clocks
 * skip an hour, in some countries the one after midnight: a time in it is moved to the following hour, so that a day starts
 * with its first minute.
 */
export function fromShopTime(day: string, time: string, timeZone: string): Date {
  const asUtc = Date.parse(`${day}T${time}:00Z`);
  if (Number.isNaN(asUtc)) return new Date(NaN);
  const offset = (at: number) => {
    const local = toShopTime(new Date(at), timeZone);
    return Date.parse(`${local.day}T${local.time}:00Z`) - Math.floor(at / 60_000) * 60_000;
  };
  // The offset can change within the day, so the later one counts only if it applies at the result.
  const [earlier, later] = [offset(asUtc - DAY_MS), offset(asUtc + DAY_MS)];
  return new Date(asUtc - (offset(asUtc - later) === later ? later : earlier));
}

/** Combines a date input's day with a time input's hour and minute. Returns undefined if either is missing. */
export function combineDateAndTime(
  fields: { date?: string | null; time?: string | null } | null | undefined,
  timeZone: string,
): Date | undefined {
  const { date, time } = fields ?? {};
  const day = date && toLocalDateTime(date, timeZone).slice(0, 10);
  const clock = time && toLocalDateTime(time, timeZone).slice(11, 16);
  if (!day || !clock) return undefined;
  const timestamp = fromShopTime(day, clock, timeZone);
  return Number.isNaN(timestamp.getTime()) ? undefined : timestamp;
}

/** Date inputs return local time as is. A string with a UTC offset is converted to the shop's time zone. */
function toLocalDateTime(text: string, timeZone: string): string {
  if (!/T.*(Z|[+-]\d\d:?\d\d)$/.test(text)) return text;
  const at = new Date(text);
  if (Number.isNaN(at.getTime())) return text;
  const { day, time } = toShopTime(at, timeZone);
  return `${day}T${time}`;
}

/** Returns the day of a date input's value: "2026-12-21". Empty for any other text, such as "21/12/2026" from an import. */
export const parseDateField = (text: string, timeZone: string): string =>
  /^\d{4}-\d\d-\d\d/.exec(toLocalDateTime(text, timeZone))?.[0] ?? '';
