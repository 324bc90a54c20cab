import type { Signal, WritableSignal } from '@angular/core';
import type { ListEnd } from '../../ui/load-more/load-more.component.ts';

const STEP_MS = 5 * 60_000;

interface Rows<Row> {
  all: WritableSignal<readonly Row[] | undefined>;
  end: Signal<ListEnd>;
  oldestFirst?: boolean;
}

/**
 * Moves a row of a list that is sorted by `sortedAt`, newest first by default. Only the moved row gets a new time.
 * Shows the new order at once; rolls back and resolves to false if it cannot be saved.
 */
export async function moveRow<Row extends object>(
  { all, end, oldestFirst }: Rows<Row>,
  { from, to }: { from: number; to: number },
  save: (row: Row, sortedAt: Date) => Promise<boolean>,
): Promise<boolean> {
  const before = all() ?? [];
  if (from === to || !before[to]) return true;
  const others = before.toSpliced(from, 1);
  const timeAt = (index: number) => (others[index] as { sortedAt?: Date } | undefined)?.sortedAt?.getTime();
  const [newer, older] = oldestFirst ? [to, to - 1] : [to - 1, to];
  const sortedAt = new Date(calculateSortTime(timeAt(newer), timeAt(older), end() !== 'nothing'));
  const after = others.toSpliced(to, 0, { ...before[from], sortedAt });
  all.set(after);

  const isSaved = await save(before[from], sortedAt);
  if (!isSaved && all() === after) all.set(before);
  return isSaved;
}

function calculateSortTime(newer: number | undefined, older: number | undefined, hasMore: boolean): number {
  if (newer === undefined) return (older ?? Date.now()) + STEP_MS;
  if (older !== undefined) return Math.floor((newer + older) / 2);
  // A full step could put the row behind rows that are not loaded yet.
  return newer - (hasMore ? 1 : STEP_MS);
}
