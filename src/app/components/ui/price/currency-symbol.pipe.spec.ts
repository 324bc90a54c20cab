import { CurrencySymbolPipe } from './currency-symbol.pipe.ts';

it.each([
  ['INR', '₹'],
  ['USD', '$'],
  ['XQX', 'XQX'],
  ['', ''],
])('%s is %s', (code, symbol) => {
  expect(new CurrencySymbolPipe().transform(code)).toBe(symbol);
});
