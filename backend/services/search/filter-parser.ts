import { ApiError } from '#domain/cloud/api-error';

/** The syntax tree of a filter expression. */
export type FilterNode =
  | { all: readonly FilterNode[] }
  | { any: readonly FilterNode[] }
  | { field: string; is: string }
  | { field: string; from: number; to: number };

const MAX_FILTER_LENGTH = 20_000;
const MAX_NESTING_DEPTH = 10;
/** Each of them can be compared with every product. A customer selects a few dozen values. */
const MAX_CONDITIONS = 100;

/** Parses a filter such as `status:true AND (brands:"b1" OR discount:10 TO 100)`. AND binds more tightly than OR. */
export function parseFilter(text: string): FilterNode {
  const tokens = tokenizeFilter(text);
  let conditionCount = 0;
  const peek = () => tokens[0] ?? '';
  const accept = (token: string) => peek() === token && !!tokens.shift();
  const syntaxError = () => new ApiError('invalid', `Filter syntax error before "${tokens.join(' ')}"`);

  function parseOr(depth: number): FilterNode {
    const conditions = [parseAnd(depth)];
    while (accept('OR')) conditions.push(parseAnd(depth));
    return conditions.length > 1 ? { any: conditions } : conditions[0]!;
  }

  function parseAnd(depth: number): FilterNode {
    const conditions = [parseTerm(depth)];
    while (accept('AND')) conditions.push(parseTerm(depth));
    return conditions.length > 1 ? { all: conditions } : conditions[0]!;
  }

  function parseTerm(depth: number): FilterNode {
    if (accept('(')) {
      if (depth === MAX_NESTING_DEPTH) throw syntaxError();
      const inner = parseOr(depth + 1);
      if (!accept(')')) throw syntaxError();
      return inner;
    }
    if (++conditionCount > MAX_CONDITIONS)
      throw new ApiError('invalid', `The filter has more than ${MAX_CONDITIONS} conditions`);
    const field = parseWord();
    if (!accept(':')) throw syntaxError();
    const value = parseWord();
    if (!accept('TO')) return { field, is: value };
    const [from, to] = [Number(value), Number(parseWord())];
    if (Number.isNaN(from) || Number.isNaN(to)) throw syntaxError();
    return { field, from, to };
  }

  function parseWord(): string {
    if (!peek() || /^([():]|AND|OR|TO)$/.test(peek())) throw syntaxError();
    const token = tokens.shift()!;
    return token.startsWith('"') ? token.slice(1, -1).replaceAll(/\\(.)/gs, '$1') : token;
  }

  const filter = parseOr(0);
  if (tokens.length) throw syntaxError();
  return filter;
}

/** Splits a filter into parentheses, colons, words and quoted strings. */
function tokenizeFilter(text: string): string[] {
  const tokenPattern = /\s*([():]|"(?:[^"\\]|\\.)*"|[^\s():"]+)\s*/suy;
  const tokens: string[] = [];
  while (tokenPattern.lastIndex < text.length) {
    const match = text.length <= MAX_FILTER_LENGTH && tokenPattern.exec(text);
    if (!match) throw new ApiError('invalid', 'The filter is malformed or too long');
    tokens.push(match[1]!);
  }
  return tokens;
}
