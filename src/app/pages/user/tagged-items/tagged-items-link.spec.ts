import { parseTaggedItemsLink } from './tagged-items-link.ts';

it.each<[string | null, string | null, string[]]>([
  ['brands', '["b","a","b"]', ['b', 'a']],
  ['products', '["a",5,null,"","a/options/b",{}]', ['a']],
  ['products', '["a"', []],
  ['products', null, []],
  ['users', '["a"]', []],
  [null, '["a"]', []],
])('reads the type %s with the values %s', (type, values, ids) => {
  expect(parseTaggedItemsLink(type, values).ids).toEqual(ids);
});
