import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { PaymentAnswer } from '#domain/order/order-balance';
import type { OrderLine } from '#domain/order/order-line';
import type { ReturnDetails } from '#domain/order/returned-items';
import { MAX_ORDER_NOTE_LENGTH } from '#domain/order/status-transitions';
import type { User } from '#domain/user/user';
import { openScreen } from '#app/pages/testing/open-screen';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import type { ActionSheetOptions } from '#app/platform/ionic';
import { ErrorLog } from '#app/platform/log/error-log';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { TestBed } from '@angular/core/testing';
import OrderDetailsPage from './order-details.page.ts';

const order = {
  ...{ id: 'o1', orderId: 57, userId: 'asha', status: 'Confirmed', createdAt: new Date(0) },
  products: [{ name: 'Eggs', quantity: 1, price: 400, gstObj: { value: 0, total: 0 } }],
  ...{ totalAmountToPaid: 400, totalMrp: 400, defaultGst: 0, deliveryGstObj: { value: 0, total: 0 } },
  ...{ address: { name: 'Asha' }, storePickupObj: {}, payment: { completed: true, mode: 'cash' } },
  ledger: { paid: { other: 400 } },
} as unknown as Order & { id: string };

async function open(fields: Partial<Order> = {}) {
  const screen = await openScreen(OrderDetailsPage, {
    state: { orderId: 57 },
    providers: [
      { provide: ManagerAccess, useValue: { hasPermission: async () => true } },
      { provide: ModalPages, useValue: { open: async () => 'Closed today' } },
    ],
  });
  await screen.emit('user:publishOrderDetailsWithOrderId', [{ ...order, ...fields }]);
  screen.published.mockClear();
  return screen;
}

type Answer = string | { role: string; amount: string };

const answerDialogs = (...answers: Answer[]) => {
  const dialogs = vi.spyOn(TestBed.inject(Dialogs), 'presentDialog').mockResolvedValue({ role: 'cancel' });
  for (const answer of answers) {
    const { role, amount } = typeof answer === 'string' ? { role: answer, amount: '120.5' } : answer;
    dialogs.mockResolvedValueOnce({ role, data: { values: { amount } } });
  }
  return dialogs;
};

const cancel = ['user:cancelOrderByAdmin', 57, 'Closed today', 'Confirmed'];

it.each([
  ['to the wallet', 'confirm', [cancel, ['user:recordManualRefund', 57, 400, 'toWallet']]],
  ['by hand', 'decline', [cancel]],
  ['not at all, and keeps the order', 'backdrop', []],
])('refunds the cash of a cancelled order %s', async (_, role, requests) => {
  const screen = await open();
  screen.answer('user:cancelOrderByAdmin', () => undefined);
  screen.answer('user:recordManualRefund', () => undefined);
  answerDialogs('destructive', role);
  await screen.press('ion-footer ion-button');
  await screen.settled();
  const sent = screen.published.mock.calls.filter(([topic]) => !topic.startsWith('user:get'));
  expect(sent).toEqual(requests);
});

it.each<[what: string, isActive: boolean, fields: Partial<Order>, label: string | undefined]>([
  ['rejected it', true, {}, 'SHARED.rejected'],
  ['is blocked', false, { isAgentUnavailable: true }, 'ADMIN_ALLUSERS.blocked'],
  ['was blocked for a while', true, { isAgentUnavailable: true }, undefined],
])('lets staff choose a new agent for an order whose agent %s', async (_, active, fields, label) => {
  const screen = await open({ deliveryAgentId: 'rahul', deliveryStatus: 'rejected', ...fields });
  const rahul = { id: 'rahul', name: 'Rahul', phoneNo: '+911', role: 'deliveryAgent', active };
  await screen.emit('user:publishAllDeliveryAgents', [rahul] as unknown as WithId<User>[]);
  const select = screen.find<HTMLIonSelectElement>('ion-select');
  expect(select.value).toBe('');
  expect(/[A-Z_]+\.(rejected|blocked)/.exec(select.parentElement!.textContent!)?.[0]).toBe(label);
});

it('lists an agent without a phone number by name only', async () => {
  const screen = await open({});
  const agents = ['+911', ''].map((phoneNo, index) => ({ id: `agent-${index}`, name: 'Rahul', phoneNo }));
  await screen.emit('user:publishAllDeliveryAgents', agents as unknown as WithId<User>[]);
  const options = [...screen.page.querySelectorAll('ion-select-option')];
  expect(options.map(({ textContent }) => textContent.includes('('))).toEqual([true, false]);
});

it('refunds the cash that the agent collects while staff enter the reason for a cancellation', async () => {
  const unpaid = { completed: false, mode: 'cash', details: null } as const;
  const screen = await open({ status: 'Dispatched', payment: unpaid, ledger: undefined });
  for (const topic of ['user:cancelOrderByAdmin', 'user:recordManualRefund'] as const)
    screen.answer(topic, () => undefined);
  answerDialogs('destructive', 'confirm');
  vi.spyOn(TestBed.inject(ModalPages), 'open').mockImplementation(async () => {
    await screen.emit('user:publishOrderDetailsWithOrderId', [{ ...order, status: 'Dispatched' }]);
    return 'Closed today';
  });
  await screen.press('ion-footer ion-button');
  await vi.waitFor(() =>
    expect(screen.published).toHaveBeenCalledWith('user:recordManualRefund', 57, 400, 'toWallet'),
  );
});

it.each([
  ['bought with an order, which has invoiced it', { purchaseOrderId: 'o2' }, false],
  ['paid directly', {}, true],
])("offers the credit note of a subscription's day that was %s", async (_, purchase, hasInvoice) => {
  const screen = await open({
    ...{ status: 'Cancelled', orderType: 'subscription', subscription: { id: 's1', ...purchase } },
    ...{ payment: { completed: true, mode: 'razorpay', details: null } },
    creditNote: { status: 'generated', url: '/files/note.pdf' },
  });
  const card = screen.find('app-order-invoice');
  expect(card.textContent).toContain('ORDER_DETAILS.view_credit_note');
  expect(card.textContent.includes('ORDER_DETAILS.generate_invoice')).toBe(hasInvoice);
});

it('keeps a dispatch message that is too long, and says so at the message', async () => {
  const screen = await open();
  await screen.type('textarea', 'x'.repeat(MAX_ORDER_NOTE_LENGTH + 1));
  await screen.press('ion-footer ion-button:last-of-type');
  expect(screen.find('textarea + app-field-error').textContent).toBe('ADMIN_KIT.max_length');
  expect(screen.published).not.toHaveBeenCalled();
  expect(screen.find<HTMLTextAreaElement>('textarea').value).toHaveLength(MAX_ORDER_NOTE_LENGTH + 1);
});

it('does not confirm a quotation without prices', async () => {
  const unpriced = { orderType: 'quotation', totalAmountToPaid: 0, status: 'Pending' } as const;
  const screen = await open({ ...unpriced, payment: { completed: false, mode: null, details: null } });
  await screen.press('ion-footer ion-button:last-child');
  expect(screen.notified).toHaveBeenCalledWith('ORDER_DETAILS.enter_price_first');
  expect(screen.published).not.toHaveBeenCalled();
});

it('tells staff how to confirm an order whose items have been sold to somebody else', async () => {
  const screen = await open({ status: 'Pending', payment: { completed: false, mode: null, details: null } });
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  screen.answer('user:confirmOrderByAdmin', () => {
    throw new ApiError('invalid', 'not-enough-left');
  });
  await screen.press('ion-footer ion-button:last-child');
  await screen.settled();
  expect(screen.notified).toHaveBeenCalledWith('ORDER_DETAILS.items_sold_out_msg');
});

const lines = (...orderTypes: (string | undefined)[]) =>
  orderTypes.map(orderType => ({
    name: 'Tea',
    price: 400,
    quantity: 1,
    orderType,
  })) as unknown as OrderLine[];

it.each<[string, roles: string[], amount: string, refund: [amount: number, ReturnDetails] | undefined]>([
  ['to the wallet', ['decline', 'confirm', 'confirm'], '120.5', [120.5, { restock: false, toWallet: true }]],
  ['in another way', ['confirm', 'decline', 'confirm'], '0', [0, { restock: true, toWallet: false }]],
  ['not at all, and keeps the order', ['confirm', 'confirm', 'cancel'], '400', undefined],
])('refunds a single returned item %s', async (_, roles, amount, refund) => {
  const screen = await open({ status: 'Delivered', products: lines(undefined) });
  screen.answer('user:returnOrderByAdmin', () => undefined);
  answerDialogs(...roles.map(role => ({ role, amount })));
  await screen.press('ion-footer ion-button');
  await screen.settled();
  const sent = screen.published.mock.calls.filter(([topic]) => topic === 'user:returnOrderByAdmin');
  expect(sent.map(([, , amount, , details]) => [amount, details])).toEqual(
    refund ? [[refund[0], { returned: { 0: 1 }, ...refund[1] }]] : [],
  );
});

const returnTo = (toWallet: boolean) => [
  ...['user:returnOrderByAdmin', 57, 120.5, expect.anything()],
  { returned: { 0: 1 }, restock: true, toWallet },
];

it.each<[string, roles: string[], requests: unknown[][]]>([
  [
    'records it',
    ['confirm', 'confirm', 'confirm', 'confirm'],
    [['order:updatePaymentComplete', 57], returnTo(true)],
  ],
  ['lowers what is due if there is none', ['decline', 'confirm', 'confirm'], [returnTo(false)]],
  ['changes nothing without an answer', ['backdrop', 'confirm', 'confirm'], []],
])(
  'asks for the cash that an agent can have collected before a return, and %s',
  async (_, roles, requests) => {
    const delivered = { status: 'Delivered', products: lines(undefined) } as const;
    const unpaid = { completed: false, mode: 'cash', details: null } as const;
    const screen = await open({ ...delivered, payment: unpaid, ledger: undefined });
    screen.answer('order:updatePaymentComplete', () =>
      screen.emit('user:publishOrderDetailsWithOrderId', [{ ...order, ...delivered }]),
    );
    screen.answer('user:returnOrderByAdmin', () => undefined);
    answerDialogs(...roles);
    await screen.press('ion-footer ion-button');
    await screen.settled();
    const sent = screen.published.mock.calls.filter(([topic]) => !/:get|:publish/.test(topic));
    expect(sent).toEqual(requests);
  },
);

it('asks again for the refund if no amount was entered', async () => {
  const screen = await open({ status: 'Delivered', products: lines(undefined) });
  const amounts = ['', '', '', '400.01', '400'];
  const dialogs = answerDialogs(...amounts.map(amount => ({ role: 'confirm', amount })));
  await screen.press('ion-footer ion-button');
  await screen.settled();
  expect(dialogs.mock.calls.map(([{ message }]) => message).slice(2)).toEqual([
    undefined,
    'WALLET_SETTINGS.please_enter_valid_amount',
    'ADMIN_KIT.max',
  ]);
  expect(screen.published).toHaveBeenCalledWith(
    'user:returnOrderByAdmin',
    57,
    400,
    ...[expect.anything(), expect.anything()],
  );
});

it.each<[string, Partial<Order>, isAsked: boolean]>([
  ['two products', { products: lines(undefined, undefined) }, true],
  ['a membership', { products: lines('membership') }, true],
  [
    'one product, if the other was missing',
    { products: lines(undefined, undefined), unavailable: { 1: 1 } },
    false,
  ],
])('lets staff choose what came back of %s', async (_, fields, isAsked) => {
  const screen = await open({ status: 'Delivered', ...fields });
  const openModal = vi.spyOn(TestBed.inject(ModalPages), 'open').mockResolvedValue(undefined);
  answerDialogs();
  await screen.press('ion-footer ion-button');
  expect(openModal.mock.calls.map(([path]) => path)).toEqual(isAsked ? ['return-items'] : []);
});

it('offers a return as long as something can come back', async () => {
  const screen = await open({ status: 'Delivered', products: lines(undefined, 'free'), returned: { 0: 1 } });
  expect(screen.find('ion-footer')).toBeNull();
});

describe('money outside the app', () => {
  const unpaid = { completed: false, mode: null, details: null } as const;
  const paid = { ...unpaid, completed: true };
  const recorded = { paid: { other: 400 } } as Order['ledger'];
  const claim = { mode: 'custom', amount: 400, walletAmount: 0, cashbackAmount: 0 } as const;
  const review = (answer: PaymentAnswer) => [['user:reviewManualPayment', 57, 400, answer]];

  it.each<[string, Partial<Order>, roles: string, requests: unknown[][]]>([
    ['accepts a claim', { claim }, 'confirm', review('accepted')],
    ['refuses a claim, and keeps the order', { claim }, 'decline backdrop', review('refused')],
    [
      'refuses a claim, and cancels the order',
      { claim },
      'decline destructive',
      [...review('refused'), cancel],
    ],
    [
      'refuses a claim, and keeps an order that is paid',
      { claim, payment: paid, ledger: recorded },
      'decline destructive decline',
      review('refused'),
    ],
    ['leaves a claim without an answer', { claim }, 'backdrop', []],
    [
      'asks whether the customer has paid twice, if a payment is recorded',
      { claim, payment: paid, ledger: recorded },
      'confirm confirm',
      review('paidTwice'),
    ],
    ['records a payment', {}, 'confirm', [['order:updatePaymentComplete', 57, 120.5, 0]]],
    ['records no payment if staff back out', {}, 'cancel', []],
    [
      'records cash without a question',
      { payment: { ...unpaid, mode: 'cash' } },
      'backdrop',
      [['order:updatePaymentComplete', 57]],
    ],
    [
      'asks how much cash was paid, if something has come back',
      { payment: { ...unpaid, mode: 'cash' }, returnedPrice: 100 },
      'confirm',
      [['order:updatePaymentComplete', 57, 120.5, 0]],
    ],
    [
      'credits nothing with one tap',
      { status: 'Cancelled', payment: paid, ledger: recorded },
      'backdrop',
      [],
    ],
  ])('%s', async (_, fields, roles, requests) => {
    const screen = await open({ payment: unpaid, ledger: undefined, ...fields });
    const topics = [
      'user:reviewManualPayment',
      'order:updatePaymentComplete',
      'user:cancelOrderByAdmin',
    ] as const;
    for (const topic of topics) screen.answer(topic, () => undefined);
    answerDialogs(...roles.split(' '));
    await screen.press('app-order-payment-info ion-button:not([slot])');
    await screen.settled();
    const sent = screen.published.mock.calls.filter(([topic]) => !topic.startsWith('user:get'));
    expect(sent).toEqual(requests);
  });

  it.each<[string, Partial<Order>, options: string[], requests: unknown[][]]>([
    [
      'a recorded payment',
      { payment: paid, ledger: recorded },
      ['record_payment', 'payment_not_received'],
      review('takenBack'),
    ],
    [
      'a second payment before the first',
      { payment: paid, ledger: { paid: { other: 500 }, paidTwice: 400 } as Order['ledger'] },
      ['record_payment', 'payment_not_received'],
      review('notPaidTwice'),
    ],
    ['nothing that a gateway has captured', { payment: paid }, ['record_payment'], []],
    [
      'nothing before it has arrived, but record it before they confirm the order',
      { status: 'Pending', payment: unpaid },
      ['record_payment'],
      [],
    ],
  ])('lets staff take back %s', async (_, fields, options, requests) => {
    const screen = await open({ ledger: undefined, ...fields });
    screen.answer('user:reviewManualPayment', () => undefined);
    const present = vi.spyOn(TestBed.inject(ActionSheets), 'present').mockResolvedValue();
    answerDialogs('decline');
    await screen.press('app-order-payment-info ion-button[slot=end]');
    const buttons = present.mock.calls[0]![0].buttons as Exclude<
      ActionSheetOptions['buttons'][number],
      string
    >[];
    expect(buttons.map(({ text }) => text)).toEqual([...options, 'cancel']);
    await buttons.find(({ role }) => role === 'destructive')?.handler?.();
    await screen.settled();
    const sent = screen.published.mock.calls.filter(([topic]) => !topic.startsWith('user:get'));
    expect(sent).toEqual(requests);
  });
});

it('shows an order with all controls in place, once it is known what the user may do with it', async () => {
  let answer!: (isAllowed: boolean) => void;
  const hasPermission = () => new Promise<boolean>(resolve => (answer = resolve));
  const { emit, find, settled } = await openScreen(OrderDetailsPage, {
    state: { orderId: 57 },
    providers: [{ provide: ManagerAccess, useValue: { hasPermission } }],
  });
  await emit('user:publishOrderDetailsWithOrderId', [order]);
  expect(find('app-order-address')).toBeNull();
  answer(true);
  await settled();
  expect(find('app-order-address')).not.toBeNull();
  // The agents arrive later.
  expect(find<HTMLIonSelectElement>('ion-select').disabled).toBe(true);
});
