import { newestFirst, type Query } from '../cloud/query.ts';
import { extractDigits } from '../text/digits.ts';
import type { Role } from './role.ts';

/** The users of one role, the most recently active first. */
export const usersByRole = (role: Role): Query => ({
  where: [['role', '==', role]],
  ...newestFirst('lastAccessAt'),
});

/** The users of one role whose name or phone number starts with the text. The country code is optional. */
export function usersByPrefix(role: Role, text: string, countryCode: string): Query {
  const isPhoneNumber = /^\+?\p{Nd}[\p{Nd} -]*$/u.test(text);
  const [field, prefix] = isPhoneNumber
    ? ['phoneNo', (text.startsWith('+') ? '+' : countryCode) + extractDigits(text)]
    : ['lowercaseName', text.toLowerCase()];
  return {
    where: [
      ['role', '==', role],
      [field, '>=', prefix],
      [field, '<=', `${prefix}\uf8ff`],
    ],
    orderBy: [field, 'ascending'],
  };
}
