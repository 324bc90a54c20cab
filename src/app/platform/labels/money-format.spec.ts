import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { MoneyFormat } from './money-format.ts';

it.each([
  ['en', /^\$95\.00$/],
  ['ar', /^\u2066\u200f?95\.00\sUS\$\u2069$/],
])('keeps the order of an amount inside text of any direction: %s', (language, text) => {
  TestBed.inject(TranslateService).use(language);
  expect(TestBed.inject(MoneyFormat).format(95)).toMatch(text);
});
