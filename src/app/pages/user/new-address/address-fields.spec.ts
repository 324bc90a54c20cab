import { findMissingField, isPincodeTooShort } from './address-fields.ts';

const complete = {
  name: 'Asha Menon',
  address: '12, Princess Street',
  city: 'Kochi',
  state: 'Kerala',
  pincode: '682001',
  phoneNo: '+911000000005',
};

it.each([
  [{}, undefined],
  [{ name: '', city: '' }, 'please_enter_name'],
  [{ address: '', phoneNo: '' }, 'please_enter_address'],
  [{ city: '' }, 'please_enter_city'],
  [{ state: '' }, 'please_enter_state'],
  [{ pincode: '' }, 'please_enter_pincode'],
  [{ phoneNo: undefined }, 'please_enter_phoneno'],
  [{ stateCode: '' }, undefined],
])('with %j, reports %s', (without, label) =>
  expect(findMissingField({ ...complete, ...without })?.label).toBe(label),
);

it.each([
  ['68200', 'INR', true],
  ['682001', 'INR', false],
  ['68 200', 'INR', false],
  ['', 'INR', false],
  ['123', 'EUR', false],
])('pincode "%s" with currency %s is too short: %s', (pincode, currencyCode, isTooShort) =>
  expect(isPincodeTooShort(pincode, currencyCode)).toBe(isTooShort),
);
