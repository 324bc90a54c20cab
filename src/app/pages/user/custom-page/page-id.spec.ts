import { parsePageId } from './page-id.ts';

it.each([
  ['["hills","coast"]', 'hills'],
  ['["hills/private/notes"]', undefined],
  ['"hills"', undefined],
  ['[]', undefined],
  ['[hills', undefined],
  [null, undefined],
])('reads the link values %s as the page %s', (values, id) => expect(parsePageId(values)).toBe(id));
