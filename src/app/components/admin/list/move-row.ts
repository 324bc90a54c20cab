import type { Signal, WritableSignal } from '@angular/core';
import type { ListEnd } from '../../ui/load-more/load-more.component.ts';

const STEP_MS = 5 * 60_000;

interface Rows<Row> {
  all: WritableSignal<readonly Row[] | undefined>;
  end: Signal<ListEnd>;
  oldestFirst?: boolean;
}

/** The distance that is made between rows whose times leave no room for another row. */
const SPREAD_MS = 10_000;

interface SortedRow {
  sortedAt?: Date;
}

/**
 * Moves a row of a list that is sorted by `sortedAt`, newest first by default. Only the moved row gets a new time, unless
 * its new neighbors have the same one, as after an import. Shows the new order at once; rolls back and resolves to false
 * if it cannot be saved.
 */
export async function moveRow<Row extends object>(
  { all, end, oldestFirst }: Rows<Row>,
  { from, to }: { from: number; to: number },
  save: (row: Row, sortedAt: Date) => Promise<boolean>,
): Promise<boolean> {
  const before = all() ?? [];
  if (from === to || !before[to]) return true;
  const others = before.toSpliced(from, 1);
  const timeAt = (index: number) => (others[index] as SortedRow | undefined)?.sortedAt?.getTime();
  const [newer, older] = oldestFirst ? [to, to - 1] : [to - 1, to];
  const sortTime = calculateSortTime(timeAt(newer), timeAt(older), end() !== 'nothing');
  const moved = others.toSpliced(to, 0, before[from]);
  const times = spreadTimes(moved, { index: to, sortTime, olderTime: timeAt(older), step: newer - older });
  const after = moved.map((row, index) =>
    times.has(index) ? { ...row, sortedAt: new Date(times.get(index)!) } : row,
  );
  all.set(after);

  // The newest first, so that the list is in order after each step.
  for (const [index, time] of [...times].toReversed())
    if (!(await save(moved[index], new Date(time)))) {
      if (all() === after) all.set(before);
      return false;
    }
  return true;
}

/** Returns the new time of the moved row and, if there is no room for it, those of the newer rows next to it, by index. */
function spreadTimes(
  rows: readonly SortedRow[],
  { index, sortTime, olderTime, step }: { index: number; sortTime: number; olderTime?: number; step: number },
): Map<number, number> {
  if (olderTime === undefined || sortTime > olderTime) return new Map([[index, sortTime]]);
  const times = new Map<number, number>();
  let time = olderTime;
  do {
    time += SPREAD_MS;
    times.set(index, time);
    index += step;
  } while ((rows[index]?.sortedAt?.getTime() ?? Infinity) <= time);
  return times;
}

function calculateSortTime(newer: number | undefined, older: number | undefined, hasMore: boolean): number {
  if (newer === undefined) return (older ?? Date.now()) + STEP_MS;
  if (older !== undefined) return Math.floor((newer + older) / 2);
  // A full step could put the row behind rows that are not loaded yet.
  return newer - (hasMore ? 1 : STEP_MS);
}
