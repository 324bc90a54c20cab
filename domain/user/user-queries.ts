import type { QueryOn } from '../cloud/document-types.ts';
import { newestFirst } from '../cloud/query.ts';
import { extractDigits } from '../text/digits.ts';
import { internationalNumber } from './phone-number.ts';
import type { Role } from './role.ts';

/** The users of one role, the most recently active first. */
export const usersByRole = (role: Role): QueryOn<'users'> => ({
  where: [['role', '==', role]],
  ...newestFirst('lastAccessAt'),
});

/** The users of one role whose name or phone number starts with the text. The country code is optional. */
export function usersByPrefix(role: Role, text: string, countryCode: string): QueryOn<'users'> {
  const isPhoneNumber = /^[+(]?\p{Nd}[\p{Nd} ()/.-]*$/u.test(text);
  const [field, prefix] = isPhoneNumber
    ? (['phoneNo', `+${extractDigits(internationalNumber(text, countryCode))}`] as const)
    : (['lowercaseName', text.toLowerCase()] as const);
  return {
    where: [
      ['role', '==', role],
      [field, '>=', prefix],
      [field, '<=', `${prefix}\uf8ff`],
    ],
    orderBy: [field, 'ascending'],
  };
}
