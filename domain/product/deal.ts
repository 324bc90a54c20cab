import { combineDateAndTime } from '../time/shop-clock.ts';

/** A lower price for some hours or days. */
export interface Deal {
  isAllowed: boolean;
  /** Percent off the list price. */
  discount: number;
  start: DealDateTime;
  end: DealDateTime;
  /** When it is active and names people, nobody else gets the deal. */
  specificUsers?: { active: boolean; users: readonly { id?: string; discount: number }[] };
}

/** Texts of a date field and a time field: the day counts of one, hours and minutes of the other. */
export interface DealDateTime {
  date: string | null;
  time: string | null;
}

export interface ActiveDeal {
  percent: number;
  endsAt: Date;
}

/** The deal that this person gets now, at neither of its two ends. A guest has an empty uid. */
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

/** 26:05:03, for a clock that runs down. */
export function timeLeft(until: Date, now: Date): string {
  const seconds = Math.max(0, Math.floor((until.getTime() - now.getTime()) / 1000));
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${Math.floor(seconds / 3600)}:${twoDigits(Math.floor(seconds / 60) % 60)}:${twoDigits(seconds % 60)}`;
}
