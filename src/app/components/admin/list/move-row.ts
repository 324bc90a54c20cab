import type { Signal, WritableSignal } from '@angular/core';
import type { ListEnd } from '../../ui/load-more/load-more.component.ts';

const STEP_MS = 5 * 60_000;

interface Rows<Row> {
  all: WritableSignal<readonly Row[] | undefined>;
  end: Signal<ListEnd>;
}

/**
 * Moves a row of a list that is sorted by `sortedAt`, newest first. Only the moved row gets a new time. Shows the new
 * order at once; rolls back and resolves to false if it cannot be saved.
 */
export async function moveRow<Row extends object>(
  { all, end }: Rows<Row>,
  { from, to }: { from: number; to: number },
  save: (row: Row, sortedAt: Date) => Promise<boolean>,
): Promise<boolean> {
  const before = all() ?? [];
  if (from === to || !before[to]) return true;
  const others = before.toSpliced(from, 1);
  const timeAt = (index: number) => (others[index] as { sortedAt?: Date } | undefined)?.sortedAt?.getTime();
  const sortedAt = new Date(calculateSortTime(timeAt(to - 1), timeAt(to), end() !== 'nothing'));
  const after = others.toSpliced(to, 0, { ...before[from], sortedAt });
  all.set(after);

  const isSaved = await save(before[from], sortedAt);
  if (!isSaved && all() === after) all.set(before);
  return isSaved;
}

function calculateSortTime(above: number | undefined, below: number | undefined, hasMore: boolean): number {
  if (above === undefined) return (below ?? Date.now()) + STEP_MS;
  if (below !== undefined) return Math.floor((above + below) / 2);
  // A full step could put the row behind rows that are not loaded yet.
  return above - (hasMore ? 1 : STEP_MS);
}
