import type { Role } from '#domain/user/role';
import { chooseFirstScreen, chooseGuestFirstScreen } from './first-screen.ts';

it.each<[Role | undefined, boolean | undefined, string]>([
  ['user', false, 'tabs'],
  ['deliveryAgent', false, 'tabs'],
  ['admin', false, 'terms-conditions'],
  ['manager', false, 'terms-conditions'],
  ['vendor', false, 'terms-conditions'],
  [undefined, false, 'terms-conditions'],
  ['admin', true, 'tabs'],
  ['admin', undefined, 'tabs'],
])('role %s, terms read %s: %s', (role, readTerms, screen) =>
  expect(chooseFirstScreen({ role, readTerms } as never)).toBe(screen),
);

const english = { code: 'en', isDefault: false };
const hindi = { code: 'hi', isDefault: true };

it.each([
  {
    offered: [english, hindi],
    screen: 'select-language',
    language: undefined,
    why: 'several, even with a default',
  },
  { offered: [hindi], screen: 'tabs', language: 'hi', why: 'the only one, marked as the default' },
  { offered: [english], screen: 'tabs', language: undefined, why: 'the only one, not marked' },
  { offered: [], screen: 'tabs', language: undefined, why: 'none' },
])('a guest is offered $offered.length languages: $why', ({ offered, screen, language }) =>
  expect(chooseGuestFirstScreen(offered)).toEqual({ screen, language }),
);
