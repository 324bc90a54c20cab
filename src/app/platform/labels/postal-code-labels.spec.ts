import { readFileSync } from 'node:fs';
import { setCurrency } from '#domain/pricing/round-money';
import { findLocalLabel } from './postal-code-labels.ts';

afterEach(() => setCurrency('INR'));

const labels: Record<string, Record<string, string>> = JSON.parse(
  readFileSync('src/assets/i18n/en.json', 'utf8'),
);
const aboutPincodes = Object.entries(labels).flatMap(([section, texts]) =>
  Object.keys(texts).flatMap(name => (/pincode/i.test(texts[name]!) ? [`${section}.${name}`] : [])),
);
/** No screen shows these outside India. */
const indianOnly = ['NEW_ADDRESS.invalid_pincode', 'ORDER_SUMMARY.max_amount_for_placing_order_on_pincode'];

it('speaks of pincodes only in India', () => {
  const localText = (key: string) => {
    const [section, name] = findLocalLabel(key).split('.');
    return labels[section!]![name!]!;
  };
  expect(aboutPincodes.map(findLocalLabel)).toEqual(aboutPincodes);
  setCurrency('EUR');
  const kept = aboutPincodes.filter(key => /pincode/i.test(localText(key).replace('{{pincodes}}', '')));
  expect(kept.toSorted()).toEqual(indianOnly);
  expect(findLocalLabel('NEW_ADDRESS.city')).toBe('NEW_ADDRESS.city');
});
