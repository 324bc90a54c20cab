import { TestBed } from '@angular/core/testing';
import { CurrencySymbolPipe } from './currency-symbol.pipe.ts';

it.each([
  ['INR', 'narrow', undefined, '₹'],
  ['USD', 'narrow', 'en-CA', '$'],
  ['USD', 'wide', 'en-CA', 'US$'],
  ['XQX', 'narrow', undefined, 'XQX'],
  ['', 'narrow', undefined, ''],
] as const)('%s, %s, in %s is %s', (code, form, locale, symbol) => {
  const pipe = TestBed.runInInjectionContext(() => new CurrencySymbolPipe());
  expect(pipe.transform(code, form, locale)).toBe(symbol);
});
