import { expect, it } from 'vitest';
import { formatMoney } from './format-money.ts';

it.each([
  ['en', 'INR', 1234567.891, '₹12,34,567.89'],
  ['en', 'EUR', 1234.5, '€1,234.50'],
  ['de', 'EUR', 1234.5, '1.234,50 €'],
  ['de', 'CHF', 19.9, 'CHF 19.90'],
  ['ja', 'JPY', 1980, '￥1,980'],
  ['en', 'KWD', 2.875, 'KWD 2.880'],
  ['en', 'PKR', 213.84, 'Rs 214'],
  ['mr', 'INR', 100, '₹100.00'],
  ['en', 'USD', -5, '-$5.00'],
  ['en', 'USD', -0.003, '$0.00'],
])('in %s, %s %d is %s', (language, currency, amount, text) =>
  expect(formatMoney(amount, currency, language).replaceAll('\u00a0', ' ')).toBe(text),
);
