import type { Write } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { isPlainObject, toCanonicalJson } from '#domain/cloud/canonical-json';
import { applyRowEdits } from '#domain/cloud/row-edits';
import type { RowEdit } from '#domain/cloud/values';
import type { Fields } from './serialization.ts';

/** The most names in a dotted field path. Each one nests the document a level deeper. */
const MAX_FIELD_PATH_DEPTH = 20;

/**
 * Returns the document's fields after the write, or undefined if it is deleted. Evaluates `fieldOp` values. May mutate
 * and reuse `before`.
 */
export function applyWrite(before: Fields | undefined, write: Write, now: Date): Fields | undefined {
  if (write.kind === 'delete') return undefined;
  if (!isPlainObject(write.data) || isFieldOp(write.data))
    throw new ApiError('invalid', `The data for ${write.path} must be an object`);
  if (write.kind === 'set') return resolveValue(write.data, undefined, now) as Fields;

  const after = before ?? {};
  if (write.kind === 'merge') merge(after, write.data, now);
  else
    for (const [field, value] of Object.entries(write.data)) {
      const names = field.split('.');
      if (names.length > MAX_FIELD_PATH_DEPTH) throw new ApiError('invalid', 'The field path is too long');
      setField(ensureNestedObject(after, names.slice(0, -1)), names.at(-1)!, value, now);
    }
  return after;
}

function merge(target: Fields, source: Fields, now: Date): void {
  for (const [name, value] of Object.entries(source)) {
    // An empty object replaces the stored value; otherwise a merge could never clear an object.
    const shouldRecurse = isPlainObject(value) && !isFieldOp(value) && Object.keys(value).length > 0;
    if (shouldRecurse) merge(ensureNestedObject(target, [name]), value, now);
    else setField(target, name, value, now);
  }
}

function ensureNestedObject(record: Fields, names: readonly string[]): Fields {
  let inner = record;
  for (const name of names) {
    validateFieldName(name);
    if (!Object.hasOwn(inner, name) || !isPlainObject(inner[name])) inner[name] = {};
    inner = inner[name] as Fields;
  }
  return inner;
}

function setField(record: Fields, name: string, value: unknown, now: Date): void {
  validateFieldName(name);
  const old = Object.hasOwn(record, name) ? record[name] : undefined;
  const resolved = resolveValue(value, old, now);
  if (resolved === undefined) delete record[name];
  else record[name] = resolved;
}

/** Returns the value to store, or undefined to delete the field. */
function resolveValue(value: unknown, old: unknown, now: Date): unknown {
  if (Array.isArray(value)) return value.map(item => resolveValue(item, undefined, now));
  if (!isPlainObject(value)) return value;
  if (isFieldOp(value)) return applyFieldOp(value, old, now);
  const resolved: Fields = {};
  for (const [name, inner] of Object.entries(value)) setField(resolved, name, inner, now);
  return resolved;
}

function applyFieldOp(operation: Fields, old: unknown, now: Date): unknown {
  const [[name, operand], ...otherEntries] = Object.entries(operation) as [[string, unknown], ...unknown[]];
  const list: unknown[] = Array.isArray(old) ? old : [];
  switch (otherEntries.length ? 'several' : name) {
    case '$now':
      return now;
    case '$delete':
      return undefined;
    case '$increment':
      if (typeof operand !== 'number') break;
      return (typeof old === 'number' ? old : 0) + operand;
    case '$add':
      if (!Array.isArray(operand)) break;
      return [...list, ...without(resolveValue(operand, undefined, now) as unknown[], list, true)];
    case '$remove':
      if (!Array.isArray(operand)) break;
      return without(list, operand);
    case '$edit': {
      if (!isPlainObject(operand)) break;
      const { key, edits, order = [] } = operand;
      if (!isRowKey(key) || !isRowEdits(edits) || !isTextList(order)) break;
      return applyRowEdits(list, key, resolveValue(edits, undefined, now) as RowEdit[], order);
    }
  }
  throw new ApiError('invalid', `${name} cannot be stored`);
}

const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(item => typeof item === 'string');

const isRowKey = (value: unknown): value is string[] => isTextList(value) && value.length <= 5;

const isRowEdits = (value: unknown): value is RowEdit[] =>
  Array.isArray(value) && value.every(edit => Array.isArray(edit) && edit.length === 2);

/** Returns the items that are not in `excluded`, in linear time. With `isUnique`, also drops repeated items. */
function without(items: readonly unknown[], excluded: readonly unknown[], isUnique = false): unknown[] {
  const keys = new Set(excluded.map(toCanonicalJson));
  return items.filter(item => {
    const key = toCanonicalJson(item);
    if (keys.has(key)) return false;
    if (isUnique) keys.add(key);
    return true;
  });
}

/** Keys starting with $ are reserved for field operations and encoded values. */
const isFieldOp = (record: Fields) => Object.keys(record).some(name => name.startsWith('$'));

function validateFieldName(name: string): void {
  if (name === '' || name === '__proto__' || name.startsWith('$'))
    throw new ApiError('invalid', `"${name}" is not a valid field name`);
}
