import type { EnvironmentConfig } from '#domain/config/environment';
import { formatAddress, isStorePickup } from '#domain/order/destination';
import { droppedCharges, orderLineTotal } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { owedByHand, paymentSplit, suppliedPrice } from '#domain/order/order-balance';
import type { OrderLine } from '#domain/order/order-line';
import type { OrderResale } from '#domain/order/resale';
import { surchargeTaxRate } from '#domain/payment/payment-terms';
import { includedTax, sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { Address } from '#domain/user/address';
import type { Invoice, InvoiceLine, Party, SummaryRow } from './invoice.ts';

interface InvoiceShop {
  environment: Pick<
    EnvironmentConfig,
    'currencyCode' | 'orderIdPrefix' | 'storeName' | 'taxType' | 'timeZone'
  >;
  store: Partial<StoreSettings>;
  payment: PaymentInfo;
}

/** A line before its tax is split and its amounts are rounded. `total` includes `tax`. */
type Item = Omit<InvoiceLine, 'taxable' | 'taxes'> & { tax: number };

/** Bills what is supplied: unavailable items are left out, even if their price is refunded only on delivery. */
export function buildInvoice(order: Order, shop: InvoiceShop): Invoice {
  const invoice = describeSale(order, shop);
  return { ...invoice, summary: [...invoice.summary, ...paymentRows(order)] };
}

export function buildCreditNote(order: Order, shop: InvoiceShop): Invoice {
  const invoice = describeSale(order, shop);
  const number = formatInvoiceNumber(order, shop);
  const { onReturn = 0, onCancellation = 0, byHand = 0 } = order.ledger?.refunded ?? {};
  const refunds = [
    { label: 'Refunded to wallet', amount: roundMoney(onReturn + onCancellation) },
    { label: 'Refunded by the store', amount: roundMoney(byHand + owedByHand(order)) },
  ];
  return {
    ...invoice,
    title: 'Credit Note',
    references: [
      ['Credit note no.', `CN-${number}`],
      ['Date', formatDate(order.timeline?.[order.status]?.time ?? order.createdAt, shop)],
      ['Against invoice', number],
    ],
    summary: [...invoice.summary, ...refunds.filter(({ amount }) => amount)],
  };
}

/** The reseller's invoice to their customer. It reveals neither the shop nor the purchase prices. */
export function buildResaleInvoice(order: Order, resale: OrderResale, shop: InvoiceShop): Invoice {
  const { reseller, customer } = resale;
  const { complete, ...place } = customer.address;
  const items = resale.order.products.map(({ resaleAt, quantity, gstObj }, index): Item => ({
    name: order.products[index]?.name ?? '',
    details: describeLine(order.products[index]),
    ...{ quantity, unitPrice: resaleAt, discount: 0, total: resaleAt * quantity },
    ...{ taxRate: gstObj.value, tax: gstObj.total },
  }));
  const isSameState = place.stateCode === order.billingAddress.stateCode;
  return {
    ...tabulate(items, resale.order.priceDetails.resaleAt, isSameState, shop),
    references: [
      ['Invoice no.', `R-${formatInvoiceNumber(order, shop)}`],
      ['Date', formatDate(resale.order.createdAt, shop)],
    ],
    seller: toParty(reseller.name, formatAddress(order.billingAddress), taxNumber(reseller.gstNo, shop)),
    recipients: [
      {
        heading: 'Bill to',
        ...toParty(
          customer.name,
          formatAddress({ ...place, address: complete }),
          taxNumber(customer.gstNo, shop),
        ),
      },
    ],
  };
}

function describeSale(order: Order, shop: InvoiceShop): Invoice {
  const { store, payment } = shop;
  const { billingAddress } = order;
  const { address, city, state, stateCode } = store.storeAddress ?? {};
  const items = [
    ...order.products.flatMap((line, index) => toItem(line, order.unavailable?.[index] ?? 0)),
    ...chargeItems(order),
  ];
  return {
    ...tabulate(items, suppliedPrice(order), billingAddress.stateCode === stateCode, shop),
    references: [
      ['Invoice no.', formatInvoiceNumber(order, shop)],
      ['Date', formatDate(order.createdAt, shop)],
      ['Place of supply', billingAddress.state],
    ],
    seller: toParty(
      store.storeName || shop.environment.storeName,
      joinParts([address, city, state], ', '),
      store.storePhone,
      taxNumber(payment.gstNo, shop),
      payment.panNo && `PAN: ${payment.panNo}`,
    ),
    recipients: [
      { heading: 'Bill to', ...toRecipient(billingAddress, taxNumber(order.customerGstNo, shop)) },
      ...(isStorePickup(order) ? [] : [{ heading: 'Ship to', ...toRecipient(order.address) }]),
    ],
  };
}

function toItem(line: OrderLine, unavailable: number): Item[] {
  const share = 1 - unavailable / line.quantity;
  if (!(share > 0)) return [];
  const price = orderLineTotal(line) * share;
  const discount = ((line.couponDiscount ?? 0) + (line.membershipDiscount ?? 0)) * share;
  const quantity = roundMoney((line.totalPieces ?? line.quantity) * share);
  const { value: taxRate = 0, total: tax = 0 } = line.gstObj ?? {};
  const details = joinParts([describeLine(line), unavailable ? `${unavailable} unavailable` : ''], ' · ');
  const total = price - discount;
  return [
    {
      name: line.name,
      details,
      quantity,
      unitPrice: price / quantity,
      discount,
      taxRate,
      tax: tax * share,
      total,
    },
  ];
}

const describeLine = (line?: OrderLine) =>
  joinParts(
    [line?.totalPieces ? 'Pieces' : line?.pack?.weight, line?.color?.name, line?.hsn && `HSN ${line.hsn}`],
    ' · ',
  );

function chargeItems(order: Order): Item[] {
  const { extraChargeOnOrder: extra, extraChargeOnPayment: surcharge, deliveryGstObj } = order;
  // The lines tell whether the shop charged tax when the order was placed.
  const rate = surchargeTaxRate(order, {
    isGstApplicable: order.products.some(({ gstObj }) => gstObj?.value),
  });
  const charge = (name: string, total = 0, tax = { value: 0, total: 0 }): Item[] =>
    total ? [{ name, details: '', discount: 0, taxRate: tax.value, tax: tax.total, total }] : [];
  return [
    ...(droppedCharges(order)
      ? []
      : [
          ...(isStorePickup(order)
            ? charge('Store pickup', order.storePickupObj.charges, deliveryGstObj)
            : charge('Delivery', order.delivery, deliveryGstObj)),
          ...charge(extra?.name || 'Extra charge', extra?.charge),
        ]),
    ...charge(surcharge?.name || 'Payment gateway charge', surcharge?.charge, {
      value: rate,
      total: includedTax(surcharge?.charge ?? 0, rate),
    }),
  ];
}

/** Rounds the items so that every printed row and column adds up. `total` is what the customer is charged. */
function tabulate(items: readonly Item[], total: number, isSameState: boolean, { environment }: InvoiceShop) {
  const { currencyCode, taxType } = environment;
  const gstNames = isSameState ? ['CGST', 'SGST'] : ['IGST'];
  const isTaxed = items.some(({ tax }) => tax > 0);
  const taxNames = !isTaxed ? [] : taxType === 'GST' ? gstNames : [taxType];
  const lines = items.map(({ tax, ...item }): InvoiceLine => {
    const taxes = taxNames.map(() => roundMoney(tax / taxNames.length));
    const lineTotal = roundMoney(item.total);
    return { ...item, taxes, taxable: roundMoney(lineTotal - sum(taxes)), total: lineTotal };
  });
  const sumOf = (amountOf: (line: InvoiceLine) => number) => roundMoney(sum(lines.map(amountOf)));
  const difference = roundMoney(total - sumOf(line => line.total));
  const summary: SummaryRow[] = [
    { label: isTaxed ? 'Taxable value' : 'Subtotal', amount: sumOf(({ taxable }) => taxable) },
    ...taxNames.map((label, index) => ({ label, amount: sumOf(({ taxes }) => taxes[index]!) })),
    ...(difference
      ? [{ label: Math.abs(difference) < 1 ? 'Round off' : 'Adjustment', amount: difference }]
      : []),
    { label: 'Total', amount: roundMoney(total), isTotal: true },
  ];
  return { title: isTaxed ? 'Tax Invoice' : 'Invoice', currencyCode, taxNames, lines, summary };
}

function paymentRows(order: Order): SummaryRow[] {
  const { wallet, cashback, online, rest } = paymentSplit(order);
  const payments = [
    { label: 'Paid from wallet', amount: wallet },
    { label: 'Paid with cashback', amount: cashback },
    { label: 'Paid online', amount: online },
    { label: order.payment.completed ? 'Amount paid' : 'Amount payable', amount: rest },
  ];
  const overpaid = roundMoney(sum(payments.map(({ amount }) => amount)) - suppliedPrice(order));
  return [...payments, { label: 'Refund for unavailable items', amount: -overpaid }].filter(
    ({ amount }) => amount,
  );
}

type Text = string | undefined;

const joinParts = (parts: readonly Text[], separator: string) => parts.filter(part => part).join(separator);

const toParty = (name: string, ...details: Text[]): Party => ({
  name,
  details: details.flatMap(detail => detail || []),
});

const toRecipient = (address: Address, ...details: Text[]) =>
  toParty(address.name, formatAddress(address), address.phoneNo, ...details);

const taxNumber = (number: Text, { environment: { taxType } }: InvoiceShop) =>
  number && `${taxType === 'GST' ? 'GSTIN' : `${taxType} no.`}: ${number}`;

const formatInvoiceNumber = ({ orderId }: Order, { environment }: InvoiceShop) =>
  `${environment.orderIdPrefix}${orderId!}`;

const formatDate = (date: Date, { environment: { timeZone } }: InvoiceShop) =>
  date.toLocaleDateString('en-GB', { day: 'numeric', month: 'short', year: 'numeric', timeZone });
