/** Documents by their paths. */
export type Records = Readonly<Record<string, object>>;

/** "Mangoes, Alphonso" becomes "mangoes-alphonso", so that the demo shop's addresses and exports can be read. */
export const idOf = (name: string) =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, 60)
    .replace(/^-|-$/g, '');

/** Lists begin with what was sorted last, so the first place is now and the others lie before it. */
export const placeIn = (now: Date, index: number) => new Date(now.getTime() - index * 60_000);
