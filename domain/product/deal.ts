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
  const { active, users } = deal.specificUsers ?? {};
  const percent =
    active && users?.length ? users.find(({ id }) => uid && id === uid)?.discount : deal.discount;
  const startsAt = combineDateAndTime(deal.start, timeZone);
  const endsAt = combineDateAndTime(deal.end, timeZone);
  if (!percent || !startsAt || !endsAt || !(startsAt < at && at < endsAt)) return undefined;
  return { percent, endsAt };
}

/** Returns the remaining time for a countdown, with at least two digits each. */
export function timeLeft(until: Date, now: Date): { hours: string; minutes: string; seconds: string } {
  const seconds = Math.max(0, Math.floor((until.getTime() - now.getTime()) / 1000));
  const format = (value: number) => String(value).padStart(2, '0');
  return {
    hours: format(Math.floor(seconds / 3600)),
    minutes: format(Math.floor(seconds / 60) % 60),
    seconds: format(seconds % 60),
  };
}
