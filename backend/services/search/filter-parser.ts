import { ApiError } from '#domain/cloud/api-error';

/** What a filter text says. */
export type FilterNode =
  | { all: readonly FilterNode[] }
  | { any: readonly FilterNode[] }
  | { field: string; is: string }
  | { field: string; from: number; to: number };

const longestText = 20_000;
const deepestNesting = 10;

/** `status:true AND (brands:"b1" OR discount:10 TO 100)`: AND holds together more closely than OR. */
export function parseFilter(text: string): FilterNode {
  const signs = signsIn(text);
  const next = () => signs[0] ?? '';
  const isNext = (sign: string) => next() === sign && !!signs.shift();
  const fail = () => new ApiError('invalid', `The filter cannot be read before "${signs.join(' ')}"`);

  function any(depth: number): FilterNode {
    const conditions = [all(depth)];
    while (isNext('OR')) conditions.push(all(depth));
    return conditions.length > 1 ? { any: conditions } : conditions[0]!;
  }

  function all(depth: number): FilterNode {
    const conditions = [one(depth)];
    while (isNext('AND')) conditions.push(one(depth));
    return conditions.length > 1 ? { all: conditions } : conditions[0]!;
  }

  function one(depth: number): FilterNode {
    if (isNext('(')) {
      if (depth === deepestNesting) throw fail();
      const inner = any(depth + 1);
      if (!isNext(')')) throw fail();
      return inner;
    }
    const field = word();
    if (!isNext(':')) throw fail();
    const value = word();
    if (!isNext('TO')) return { field, is: value };
    const [from, to] = [Number(value), Number(word())];
    if (Number.isNaN(from) || Number.isNaN(to)) throw fail();
    return { field, from, to };
  }

  function word(): string {
    if (!next() || /^([():]|AND|OR|TO)$/.test(next())) throw fail();
    const sign = signs.shift()!;
    return sign.startsWith('"') ? sign.slice(1, -1).replaceAll(/\\(.)/gs, '$1') : sign;
  }

  const filter = any(0);
  if (signs.length) throw fail();
  return filter;
}

/** Brackets, colons, words, and texts in quotation marks. */
function signsIn(text: string): string[] {
  const sign = /\s*([():]|"(?:[^"\\]|\\.)*"|[^\s():"]+)\s*/suy;
  const signs: string[] = [];
  while (sign.lastIndex < text.length) {
    const found = text.length <= longestText && sign.exec(text);
    if (!found) throw new ApiError('invalid', 'This is not a filter');
    signs.push(found[1]!);
  }
  return signs;
}
