import { isPlainObject, toCanonicalJson } from './canonical-json.ts';
import { fieldOp, type FieldOp, type RowEdit } from './values.ts';

/**
 * Returns the operation that makes the same edits to a stored list, and keeps the rows that others have added, changed or
 * removed since it was loaded. `key` names the fields that identify a row. Without any, the whole row does.
 */
export function editRows<Row>(
  loaded: readonly Row[],
  edited: readonly Row[],
  ...key: (keyof Row & string)[]
): FieldOp {
  const edits = findRowEdits(loaded, edited, ...key);
  // Edits alone keep the stored order. Lists of plain values, which have no key, need none.
  const listIds = (rows: readonly unknown[]) => [...new Set(rows.map(row => identifyRow(row, key)))];
  const order = listIds(edited);
  const hasNewOrder = key.length > 0 && listIds(applyRowEdits(loaded, key, edits)).join() !== order.join();
  return fieldOp.editRows(key, edits, hasNewOrder ? order : undefined);
}

/** Returns the edits that turn one version of a list into the other. */
export function findRowEdits<Row>(
  loaded: readonly Row[],
  edited: readonly Row[],
  ...key: (keyof Row & string)[]
): RowEdit[] {
  const loadedIds = identifyRows(loaded, key);
  const editedIds = identifyRows(edited, key);
  const positions = new Map(loadedIds.map((id, index) => [id, index]));
  const remaining = new Set(editedIds);

  let next = 0;
  const edits = edited.map((row, index): RowEdit => {
    // A row whose key was edited keeps its place.
    const isReplaced = key.length > 0 && next < loaded.length && !remaining.has(loadedIds[next]!);
    const position = positions.get(editedIds[index]!) ?? (isReplaced ? next : loaded.length);
    next = position + 1;
    return [loaded[position] ?? null, row];
  });
  const changed = new Set(
    edits.filter(([before, after]) => toCanonicalJson(before) !== toCanonicalJson(after)),
  );
  const replaced = new Set([...changed].map(([before]) => before));
  const removed = loaded.filter((row, index) => !remaining.has(loadedIds[index]!) && !replaced.has(row));
  // If rows with the same key stay, they are listed too. Otherwise a repeated save would remove one of them.
  const removedKeys = new Set(removed.map(row => identifyRow(row, key)));
  return [
    ...edits.filter(edit => changed.has(edit) || removedKeys.has(identifyRow(edit[1], key))),
    ...removed.map((row): RowEdit => [row, null]),
  ];
}

type ListName<T> = {
  [Name in keyof T]-?: NonNullable<T[Name]> extends readonly unknown[] ? Name : never;
}[keyof T];

/** Returns the changes to a record, with `editRows` for those of the named lists, whose rows have no key. */
export function editLists<Changes extends object, Name extends ListName<Changes>>(
  changes: Changes,
  loaded: Required<Pick<Changes, Name>>,
  ...names: readonly Name[]
) {
  const toRows = (record: Pick<Changes, Name>, name: Name) => record[name] as readonly unknown[];
  const edits = names
    .filter(name => changes[name])
    .map(name => [name, editRows(toRows(loaded, name), toRows(changes, name))]);
  return { ...changes, ...Object.fromEntries(edits) } as Omit<Changes, Name> & { [List in Name]?: FieldOp };
}

/** Makes the edits to the current rows, in linear time, and puts those named in `order` into it. */
export function applyRowEdits(
  rows: readonly unknown[],
  key: readonly string[],
  edits: readonly RowEdit[],
  order: readonly string[] = [],
): unknown[] {
  const result = [...rows];
  const toId = (row: unknown) => identifyRow(row, key);
  // Of several rows with the same key, the one with the same content is meant.
  const indexes = [toCanonicalJson, toId].map(toText => ({ toText, positions: indexRows(rows, toText) }));
  const taken = new Set<number>();
  const take = (row: unknown): number | undefined => {
    for (const { toText, positions } of row === null ? [] : indexes) {
      const found = positions.get(toText(row));
      while (found?.length) {
        const position = found.pop()!;
        if (!taken.has(position)) {
          taken.add(position);
          return position;
        }
      }
    }
    return undefined;
  };

  for (const [before, after] of edits) {
    // Somebody else may have added the same row, or this save may be repeated.
    const position = take(before) ?? take(after) ?? result.length;
    const current = result[position];
    if (after !== null)
      result[position] = toId(current) === toId(after) ? mergeRow(current, before, after) : after;
    else if (position < result.length) result[position] = undefined;
  }
  return arrangeRows(
    result.filter(row => row !== undefined),
    key,
    order,
  );
}

/** The rows that `order` does not name, which others have added, keep their places. */
function arrangeRows(rows: readonly unknown[], key: readonly string[], order: readonly string[]): unknown[] {
  const ranks = new Map(order.map((id, rank) => [id, rank]));
  const ranked = rows.map(row => ({ row, rank: ranks.get(identifyRow(row, key)) }));
  const arranged = ranked.filter(({ rank }) => rank !== undefined).sort((a, b) => a.rank! - b.rank!);
  let next = 0;
  return ranked.map(({ row, rank }) => (rank === undefined ? row : arranged[next++]!.row));
}

/** Returns the positions of the rows by their text, last first. */
function indexRows(rows: readonly unknown[], toText: (row: unknown) => string): Map<string, number[]> {
  const positions = new Map<string, number[]>();
  for (let position = rows.length - 1; position >= 0; position--) {
    const text = toText(rows[position]);
    const found = positions.get(text);
    if (found) found.push(position);
    else positions.set(text, [position]);
  }
  return positions;
}

/** Keeps the fields of the current row that were not edited. */
function mergeRow(current: unknown, before: unknown, after: unknown): unknown {
  if (!isPlainObject(current) || !isPlainObject(before) || !isPlainObject(after)) return after;
  const isEdited = ([name]: [string, unknown]) =>
    toCanonicalJson(before[name] ?? null) !== toCanonicalJson(after[name] ?? null);
  return Object.fromEntries([
    ...Object.entries(current).filter(field => !isEdited(field)),
    ...Object.entries(after).filter(isEdited),
  ]);
}

const identifyRow = (row: unknown, key: readonly string[]): string =>
  toCanonicalJson(key.length && isPlainObject(row) ? key.map(name => row[name] ?? null) : (row ?? null));

/** Numbers the rows that have the same key. */
function identifyRows(rows: readonly unknown[], key: readonly string[]): string[] {
  const counts = new Map<string, number>();
  return rows.map(row => {
    const id = identifyRow(row, key);
    const count = counts.get(id) ?? 0;
    counts.set(id, count + 1);
    return `${count} ${id}`;
  });
}
