import { LabelParser } from './label-parser.ts';

it.each([
  ['ar', 'خصم {{amount}}', 'خصم \u2068₹50.00\u2069'],
  ['en', '{{amount}} off', '₹50.00 off'],
])('interpolates an amount into a label: %s', (lang, label, text) =>
  expect(new LabelParser().interpolate(label, { amount: '₹50.00' }, { lang })).toBe(text),
);
