import { wrapLines } from './draw-payee-details.ts';

it.each<[string, text: string, lines: string[]]>([
  ['between words', 'shop@bank\nPay to this account', ['shop@bank', 'Pay to', 'this', 'account']],
  ['within a text without spaces', 'Pay 订单付款后请发送截图给我们', ['Pay 订单付款后', '请发送截图给我们']],
  ['nowhere if it is short', 'shop@bank\n\nThanks!', ['shop@bank', '', 'Thanks!']],
])('breaks the payment details %s, into lines that read from the left', (_, text, lines) =>
  expect(wrapLines(text, line => line.length < 10)).toEqual(lines.map(line => `\u2066${line}\u2069`)),
);

it('keeps the reading order of an Arabic line that starts with a Latin name', () =>
  expect(wrapLines('إلى حساب المتجر Velmora رقم 4711', line => line.length < 17)).toEqual([
    '\u2067إلى حساب المتجر\u2069',
    '\u2067Velmora رقم 4711\u2069',
  ]));
