import { isDeepStrictEqual } from 'node:util';
import type { Write } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { Fields } from './serialization.ts';

/**
 * What the document holds after the write; undefined when it is gone. Values of domain/cloud/values `change` are
 * worked out here. May take parts of `before` over and change them.
 */
export function applyWrite(before: Fields | undefined, write: Write, now: Date): Fields | undefined {
  if (write.kind === 'delete') return undefined;
  if (!isRecord(write.data)) throw new ApiError('invalid', `${write.path} needs fields`);
  if (write.kind === 'set') return worked(write.data, undefined, now) as Fields;

  const after = before ?? {};
  if (write.kind === 'merge') merge(after, write.data, now);
  else
    for (const [field, value] of Object.entries(write.data)) {
      const names = field.split('.');
      put(innermost(after, names.slice(0, -1)), names.at(-1)!, value, now);
    }
  return after;
}

function merge(into: Fields, given: Fields, now: Date): void {
  for (const [name, value] of Object.entries(given)) {
    // An empty record replaces what is there, or nobody could empty one.
    const goesDeeper = isRecord(value) && !isMarker(value) && Object.keys(value).length > 0;
    if (goesDeeper) merge(innermost(into, [name]), value, now);
    else put(into, name, value, now);
  }
}

function innermost(record: Fields, names: readonly string[]): Fields {
  let inner = record;
  for (const name of names) {
    checkName(name);
    if (!Object.hasOwn(inner, name) || !isRecord(inner[name])) inner[name] = {};
    inner = inner[name] as Fields;
  }
  return inner;
}

function put(record: Fields, name: string, value: unknown, now: Date): void {
  checkName(name);
  const old = Object.hasOwn(record, name) ? record[name] : undefined;
  const fresh = worked(value, old, now);
  if (fresh === undefined) delete record[name];
  else record[name] = fresh;
}

/** The value to store; undefined for a field that goes. */
function worked(value: unknown, old: unknown, now: Date): unknown {
  if (Array.isArray(value)) return value.map(item => worked(item, undefined, now));
  if (!isRecord(value)) return value;
  if (isMarker(value)) return marked(value, old, now);
  const fresh: Fields = {};
  for (const [name, inner] of Object.entries(value)) put(fresh, name, inner, now);
  return fresh;
}

function marked(marker: Fields, old: unknown, now: Date): unknown {
  const [[name, operand], ...more] = Object.entries(marker) as [[string, unknown], ...unknown[]];
  const list = Array.isArray(old) ? old : [];
  const isIn = (items: readonly unknown[], item: unknown) =>
    items.some(other => isDeepStrictEqual(other, item));
  switch (more.length ? 'several' : name) {
    case '$now':
      return now;
    case '$delete':
      return undefined;
    case '$increment':
      if (typeof operand !== 'number') break;
      return (typeof old === 'number' ? old : 0) + operand;
    case '$add':
      if (!Array.isArray(operand)) break;
      return operand.reduce((items: unknown[], item) => (isIn(items, item) ? items : [...items, item]), list);
    case '$remove':
      if (!Array.isArray(operand)) break;
      return list.filter(item => !isIn(operand, item));
  }
  throw new ApiError('invalid', `${name} cannot be stored`);
}

/** Names that begin with $ belong to the way in which values travel and rest. */
const isMarker = (record: Fields) => Object.keys(record).some(name => name.startsWith('$'));

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);

function checkName(name: string): void {
  if (name === '' || name === '__proto__') throw new ApiError('invalid', `"${name}" cannot name a field`);
}
