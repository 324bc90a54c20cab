import { combineDateAndTime } from '../time/shop-clock.ts';

/** A limited-time discount. */
export interface Deal {
  isAllowed: boolean;
  /** Percent off the list price. */
  discount: number;
  start: DealDateTime;
  end: DealDateTime;
  /** If active and not empty, only the listed users get the deal. */
  specificUsers?: { active: boolean; users: readonly { id?: string; discount: number }[] };
}

/** The values of a date input and a time input. Only the day of `date` and the hour and minute of `time` are used. */
export interface DealDateTime {
  date: string | null;
  time: string | null;
}

interface ActiveDeal {
  percent: number;
  endsAt: Date;
}

/** Returns the deal that currently applies to the user. Start and end are exclusive. A guest has an empty uid. */
export function activeDeal(
  deal: Deal | undefined,
  { uid, at, timeZone }: { uid: string; at: Date; timeZone: string },
): ActiveDeal | undefined {
  if (!deal?.isAllowed) return undefined;
  const { active, users = [] } = deal.specificUsers ?? {};
  const percent =
    active && users.length ? users.find(({ id }) => uid && id === uid)?.discount : deal.discount;
  const startsAt = combineDateAndTime(deal.start, timeZone);
  const endsAt = combineDateAndTime(deal.end, timeZone);
  if (!percent || !startsAt || !endsAt || !(startsAt < at && at < endsAt)) return undefined;
  return { percent, endsAt };
}

/** Formats the remaining time for a countdown: 26h 05m 03s in English, 26 Std. 05 Min. 03 Sek. in German. */
export function timeLeft(until: Date, now: Date, locale: string): string {
  const seconds = Math.max(0, Math.floor((until.getTime() - now.getTime()) / 1000));
  // Japanese and Persian abbreviate a narrow unit with the English letter.
  const unitDisplay = locale.startsWith('en') ? 'narrow' : 'short';
  const format = (unit: 'hour' | 'minute' | 'second', value: number) =>
    value.toLocaleString(locale, {
      style: 'unit',
      unit,
      unitDisplay,
      minimumIntegerDigits: 2,
      useGrouping: false,
    });
  return [
    format('hour', Math.floor(seconds / 3600)),
    format('minute', Math.floor(seconds / 60) % 60),
    format('second', seconds % 60),
  ].join(' ');
}
