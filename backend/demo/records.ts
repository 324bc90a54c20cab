/** Documents keyed by path. */
export type Records = Readonly<Record<string, object>>;

/** Turns "Mangoes, Alphonso" into "mangoes-alphonso", so that ids in demo URLs and exports are readable. */
export const slugify = (name: string) =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, 60)
    .replace(/^-|-$/g, '');

/** Returns a timestamp `index` minutes before `now`. Lists sort newest first, so index 0 is shown first. */
export const sortTimestamp = (now: Date, index: number) => new Date(now.getTime() - index * 60_000);
