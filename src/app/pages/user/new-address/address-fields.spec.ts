import { findMissingField } from './address-fields.ts';

const rules = { hasStates: true, needsPincode: true };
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
  expect(findMissingField({ ...complete, ...without }, rules)?.label).toBe(label),
);

it.each([
  ['state in a shop without a list of states', { state: '' }, { hasStates: false }],
  ['pincode in a shop that does without', { pincode: '' }, { needsPincode: false }],
])('needs no %s', (_, without, rule) =>
  expect(findMissingField({ ...complete, ...without }, { ...rules, ...rule })).toBeUndefined(),
);
