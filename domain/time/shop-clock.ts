/*
 * Days, hours and deals of the shop go by its own clock, wherever the phone and the backend are.
 */

const formats = new Map<string, Intl.DateTimeFormat>();

function formatOf(timeZone: string): Intl.DateTimeFormat {
  const known = formats.get(timeZone);
  if (known) return known;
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
  formats.set(timeZone, format);
  return format;
}

/** What the shop's calendar and clock show: "2026-12-21" and "09:05". */
export function toShopTime(at: Date, timeZone: string): { day: string; time: string } {
  const parts = Object.fromEntries(
    formatOf(timeZone)
      .formatToParts(at)
      .map(({ type, value }) => [type, value]),
  );
  return {
    day: `${parts['year']}-${parts['month']}-${parts['day']}`,
    time: `${parts['hour']}:${parts['minute']}`,
  };
}

/** The moment at which the shop's clock shows this. */
export function fromShopTime(day: string, time: string, timeZone: string): Date {
  const asked = Date.parse(`${day}T${time}:00Z`);
  const offset = (at: number) => {
    const shown = toShopTime(new Date(at), timeZone);
    return Date.parse(`${shown.day}T${shown.time}:00Z`) - Math.floor(at / 60_000) * 60_000;
  };
  // The offset of the moment itself, which may differ from that of the first guess on the day of a time change.
  return new Date(asked - offset(asked - offset(asked)));
}

/** A date field's day at a time field's hour and minute. Undefined while either is not set. */
export function combineDateAndTime(
  { date, time }: { date?: string | null; time?: string | null } = {},
  timeZone: string,
): Date | undefined {
  const day = date && localText(date, timeZone).slice(0, 10);
  const clock = time && localText(time, timeZone).slice(11, 16);
  if (!day || !clock) return undefined;
  const moment = fromShopTime(day, clock, timeZone);
  return Number.isNaN(moment.getTime()) ? undefined : moment;
}

/** Date fields give what their clock shows. A text that names an offset is a moment, and read off the shop's clock. */
function localText(text: string, timeZone: string): string {
  if (!/T.*(Z|[+-]\d\d:?\d\d)$/.test(text)) return text;
  const at = new Date(text);
  if (Number.isNaN(at.getTime())) return text;
  const { day, time } = toShopTime(at, timeZone);
  return `${day}T${time}`;
}

/** The day that a date field's text means: "2026-12-21". */
export const parseDateField = (text: string, timeZone: string): string =>
  localText(text, timeZone).slice(0, 10);
