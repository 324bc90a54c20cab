import { wrapLines } from './draw-payee-details.ts';

it.each<[string, text: string, lines: string[]]>([
  ['between words', 'shop@bank\nPay to this account', ['shop@bank', 'Pay to', 'this', 'account']],
  ['within a text without spaces', 'Pay 订单付款后请发送截图给我们', ['Pay 订单付款后', '请发送截图给我们']],
  ['nowhere if it is short', 'shop@bank\n\nThanks!', ['shop@bank', '', 'Thanks!']],
])('breaks the payment details %s, into lines with a direction of their own', (_, text, lines) =>
  expect(wrapLines(text, line => line.length < 10)).toEqual(lines.map(line => `\u2068${line}\u2069`)),
);
