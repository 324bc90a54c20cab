import { menuEntries } from './menu-entries.ts';

it.each<[string, string, boolean, string[], boolean]>([
  ['a guest', 'user', false, [], false],
  ['a shopper', 'user', true, [], true],
  ['an administrator', 'admin', true, [], true],
  ['a manager without rights', 'manager', true, [], false],
  ['a manager who was granted it', 'manager', true, ['profile'], true],
])('%s finds the profile in the menu or not', (_, role, isSignedIn, permissions, isThere) =>
  expect(menuEntries(role, isSignedIn, permissions).some(({ route }) => route === 'profile')).toBe(isThere),
);
