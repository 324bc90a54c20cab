import { isIndian } from '#domain/config/country';
import type { EnvironmentConfig } from '#domain/config/environment';
import { formatAddress, isStorePickup } from '#domain/order/destination';
import { droppedCharges, orderLineTotal } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { paidForUnavailable, paymentSplit, priceRefunds, suppliedPrice } from '#domain/order/order-balance';
import type { OrderLine } from '#domain/order/order-line';
import { voidedStatuses } from '#domain/order/order-status';
import {
  isWhollyReturned,
  missingUnits,
  returnableUnits,
  returnedUnits,
  returnPriceLimits,
} from '#domain/order/returned-items';
import { suppliedResale, type OrderResale } from '#domain/order/resale';
import { resoldUnits } from '#domain/order/resold-units';
import { surchargeTaxRate } from '#domain/payment/payment-terms';
import { includedTax, sum } from '#domain/pricing/line-amounts';
import { roundMoney, roundTo } from '#domain/pricing/round-money';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { Address } from '#domain/user/address';
import { fillLabel } from '#backend/services/translate';
import type { InvoiceLanguage } from './invoice-labels.ts';
import { asInvoiced } from './invoiced-day.ts';
import type { Invoice, InvoiceLine, Party, SummaryRow } from './invoice.ts';
import { placeOfSupply, stateOfBusiness, stateOfShop, toState, type State } from './place-of-supply.ts';

interface InvoiceShop extends InvoiceLanguage {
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
  return { ...invoice, summary: [...invoice.summary, ...paymentRows(order, shop)] };
}

/** Credits what has come back of an order, or all of one that was called off. `invoicedOrder` is the one whose invoice lists it. */
export function buildCreditNote(credited: Order, invoicedOrder: Order, shop: InvoiceShop): Invoice {
  const { labels } = shop;
  const order = asInvoiced(credited);
  const { timeline, status, createdAt } = order;
  const invoice = describeSale(order, shop, { invoicedOrder, sold: listCreditedItems(order, labels) });
  const { onDelivery = 0 } = order.ledger?.refunded ?? {};
  const { toWallet, byHand } = priceRefunds(order);
  const refunds = [
    // The total leaves these items out. Their price is paid back together with it, unless that was done on delivery.
    {
      label: labels.unavailable_refund,
      amount: Math.max(0, roundMoney(paidForUnavailable(order) - onDelivery)),
    },
    { label: labels.refunded_to_wallet, amount: toWallet },
    { label: labels.refunded_by_store, amount: byHand },
  ];
  return {
    ...invoice,
    title: labels.credit_note,
    references: [
      [labels.credit_note_no, `CN-${formatInvoiceNumber(order, shop)}`],
      [labels.date, formatDate((timeline?.Returned ?? timeline?.[status])?.time ?? createdAt, shop)],
      [labels.against_invoice, formatInvoiceNumber(invoicedOrder, shop)],
      [labels.invoice_date, formatDate(invoicedOrder.createdAt, shop)],
      ...describePlace(invoicedOrder, shop),
    ],
    summary: [...invoice.summary, ...refunds.filter(({ amount }) => amount)],
  };
}

/**
 * The reseller's invoice to their customer, for what is supplied. It reveals neither the shop nor the purchase prices. Without a tax
 * number, the reseller charges no tax.
 */
export function buildResaleInvoice(order: Order, resale: OrderResale, shop: InvoiceShop): Invoice {
  const { labels } = shop;
  const { reseller, customer } = resale;
  const { complete, ...place } = customer.address;
  const { products } = suppliedResale(resale.order, resoldUnits(order));
  const isTaxed = !!reseller.gstNo;
  const items = products.flatMap(({ resaleAt, quantity, gstObj }, index): Item[] =>
    quantity
      ? [
          {
            name: order.products[index]?.name ?? '',
            details: describeLine(labels, order.products[index]),
            quantity: roundTo(2, quantity),
            unitPrice: resaleAt,
            discount: 0,
            total: resaleAt * quantity,
            taxRate: isTaxed ? gstObj.value : 0,
            tax: isTaxed ? gstObj.total : 0,
          },
        ]
      : [],
  );
  const origin = stateOfBusiness(reseller.gstNo, order.billingAddress);
  return {
    ...tabulate(items, sum(items.map(({ total }) => total)), [origin, toState(place)], shop),
    references: [
      [labels.invoice_no, `R-${formatInvoiceNumber(order, shop)}`],
      [labels.date, formatDate(resale.order.createdAt, shop)],
    ],
    seller: toParty(reseller.name, formatAddress(order.billingAddress), taxNumber(reseller.gstNo, shop)),
    recipients: [
      {
        heading: labels.bill_to,
        ...toParty(
          customer.name,
          formatAddress({ ...place, address: complete }),
          taxNumber(customer.gstNo, shop),
        ),
      },
    ],
  };
}

function describeSale(
  order: Order,
  shop: InvoiceShop,
  { invoicedOrder = order, sold = listSoldItems(order, shop.labels) } = {},
): Invoice {
  const { store, payment, labels } = shop;
  const { billingAddress } = order;
  const { address, city, state } = store.storeAddress ?? {};
  return {
    ...tabulate(sold.items, sold.total, [stateOfShop(shop), placeOfSupply(invoicedOrder, shop)], shop),
    references: [
      [labels.invoice_no, formatInvoiceNumber(order, shop)],
      [labels.date, formatDate(order.createdAt, shop)],
      ...describePlace(invoicedOrder, shop),
    ],
    seller: toParty(
      store.storeName || shop.environment.storeName,
      joinParts([address, city, state], ', '),
      store.storePhone,
      taxNumber(payment.gstNo, shop),
      payment.panNo && `PAN: ${payment.panNo}`,
    ),
    recipients: [
      { heading: labels.bill_to, ...toRecipient(billingAddress, taxNumber(order.customerGstNo, shop)) },
      ...(isStorePickup(order) ? [] : [{ heading: labels.ship_to, ...toRecipient(order.address) }]),
    ],
  };
}

function describePlace(order: Order, shop: InvoiceShop): Invoice['references'] {
  const state = isIndian(shop.environment.currencyCode) && placeOfSupply(order, shop)?.state;
  return state ? [[shop.labels.place_of_supply, state]] : [];
}

interface SoldItems {
  items: Item[];
  total: number;
}

function listSoldItems(order: Order, labels: InvoiceLabels): SoldItems {
  const lines = order.products.flatMap((line, index) => {
    const missing = order.unavailable?.[index] ?? 0;
    const note = missing ? fillLabel(labels.unavailable, { count: missing }) : '';
    return toItem(line, line.quantity - missing, labels, note);
  });
  return { items: [...lines, ...chargeItems(order, labels)], total: suppliedPrice(order) };
}

/** The price of what has come back, or of all that an order still contained when it was called off. */
export const creditedPrice = (order: Order): number =>
  voidedStatuses.includes(order.status) ? returnPriceLimits(order).max : (order.returnedPrice ?? 0);

/**
 * Lists what has come back, or all that an order still contained when it was called off. If staff have entered another price than
 * these items cost, each takes the same share of it.
 */
function listCreditedItems(order: Order, labels: InvoiceLabels): SoldItems {
  const isVoid = voidedStatuses.includes(order.status);
  const isAll = isVoid || isWhollyReturned(order);
  const units = isVoid ? returnableUnits(order) : returnedUnits(order);
  const hasDelivery = isAll || droppedCharges(order, missingUnits(order)) > 0;
  const charged = isAll ? order : { ...order, extraChargeOnPayment: undefined };
  const items = [
    ...order.products.flatMap((line, index) => toItem(line, units[index]!, labels)),
    ...(hasDelivery ? chargeItems(charged, labels) : []),
  ];
  const price = isAll ? returnPriceLimits(order).max : roundMoney(sum(items.map(({ total }) => total)));
  const total = creditedPrice(order);
  const share = price ? total / price : 0;
  return {
    items: items.map(({ unitPrice, discount, tax, total, ...item }) => ({
      ...item,
      ...(unitPrice !== undefined && { unitPrice: unitPrice * share }),
      discount: discount * share,
      tax: tax * share,
      total: total * share,
    })),
    total,
  };
}

/** Bills some of a line's units. Returns an empty list for none. */
function toItem(line: OrderLine, units: number, labels: InvoiceLabels, note = ''): Item[] {
  const share = units / line.quantity;
  if (!(share > 0)) return [];
  const price = orderLineTotal(line) * share;
  const discount = ((line.couponDiscount ?? 0) + (line.membershipDiscount ?? 0)) * share;
  const quantity = roundTo(2, (line.totalPieces ?? line.quantity) * share);
  const { value: taxRate, total: tax } = line.gstObj;
  const details = joinParts([describeLine(labels, line), note], ' · ');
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

const describeLine = (labels: InvoiceLabels, line?: OrderLine) =>
  joinParts(
    [
      line?.totalPieces ? labels.pieces : line?.pack?.weight,
      line?.color?.name,
      line?.hsn && `HSN ${line.hsn}`,
    ],
    ' · ',
  );

function chargeItems(order: Order, labels: InvoiceLabels): Item[] {
  const { extraChargeOnOrder: extra, extraChargeOnPayment: surcharge, deliveryGstObj } = order;
  // The order's tax includes that on the surcharge, so it is 0 if the shop charges none.
  const rate = surchargeTaxRate(order, { isGstApplicable: order.defaultGst > 0 });
  const charge = (name: string, total = 0, tax = { value: 0, total: 0 }): Item[] =>
    total ? [{ name, details: '', discount: 0, taxRate: tax.value, tax: tax.total, total }] : [];
  return [
    ...(droppedCharges(order)
      ? []
      : [
          ...(isStorePickup(order)
            ? charge(labels.store_pickup, order.storePickupObj.charges, deliveryGstObj)
            : charge(labels.delivery, order.delivery, deliveryGstObj)),
          ...charge(extra?.name || labels.extra_charge, extra?.charge),
        ]),
    ...charge(surcharge?.name || labels.payment_charge, surcharge?.charge, {
      value: rate,
      total: includedTax(surcharge?.charge ?? 0, rate),
    }),
  ];
}

/**
 * Rounds the items so that every printed row and column adds up. `total` is what the customer is charged. As long as one of the two
 * states is not known, nobody can tell how India's GST is split.
 */
function tabulate(
  items: readonly Item[],
  total: number,
  [origin, destination]: readonly [State | undefined, State | undefined],
  shop: InvoiceShop,
) {
  const { language, labels } = shop;
  const { currencyCode, taxType } = shop.environment;
  const gstNames = origin?.stateCode === destination?.stateCode ? ['CGST', 'SGST'] : ['IGST'];
  const isSplit = chargesIndianGst(shop) && origin && destination;
  const isTaxed = items.some(({ tax }) => tax > 0);
  const taxNames = !isTaxed ? [] : isSplit ? gstNames : [taxType];
  const lines = items.map(({ tax, ...item }): InvoiceLine => {
    const taxes = taxNames.map(() => roundMoney(tax / taxNames.length));
    const lineTotal = roundMoney(item.total);
    return { ...item, taxes, taxable: roundMoney(lineTotal - sum(taxes)), total: lineTotal };
  });
  const sumOf = (amountOf: (line: InvoiceLine) => number) => roundMoney(sum(lines.map(amountOf)));
  const difference = roundMoney(total - sumOf(line => line.total));
  // Without the rounding of each line, which adds up in currencies without decimals.
  const isRounding = Math.abs(total - sum(items.map(item => item.total))) < 1;
  const summary: SummaryRow[] = [
    { label: isTaxed ? labels.taxable_value : labels.subtotal, amount: sumOf(({ taxable }) => taxable) },
    ...taxNames.map((label, index) => ({ label, amount: sumOf(({ taxes }) => taxes[index]!) })),
    ...(difference ? [{ label: isRounding ? labels.round_off : labels.adjustment, amount: difference }] : []),
    { label: labels.total, amount: roundMoney(total), isTotal: true },
  ];
  const title = isTaxed ? labels.tax_invoice : labels.invoice;
  return { language, labels, title, currencyCode, taxNames, lines, summary };
}

/** The rows add up to the total. */
function paymentRows(order: Order, { labels }: InvoiceShop): SummaryRow[] {
  const { wallet, cashback, online, returned } = paymentSplit(order);
  const unavailable = paidForUnavailable(order);
  const rest = roundMoney(suppliedPrice(order) + unavailable - wallet - cashback - online - returned);
  return [
    { label: labels.paid_from_wallet, amount: wallet },
    { label: labels.paid_with_cashback, amount: cashback },
    { label: labels.paid_online, amount: online },
    { label: labels.credit_note, amount: returned },
    { label: order.payment.completed ? labels.amount_paid : labels.amount_payable, amount: rest },
    { label: labels.unavailable_refund, amount: -unavailable },
  ].filter(({ amount }) => amount);
}

type InvoiceLabels = InvoiceLanguage['labels'];
type Text = string | undefined;

const joinParts = (parts: readonly Text[], separator: string) => parts.filter(part => part).join(separator);

const toParty = (name: string, ...details: Text[]): Party => ({
  name,
  details: details.flatMap(detail => detail || []),
});

const toRecipient = (address: Address, ...details: Text[]) =>
  toParty(address.name, formatAddress(address), address.phoneNo, ...details);

/** Whether the tax is India's GST, which is split between the country and the state. Other countries also have a GST. */
const chargesIndianGst = ({ environment: { currencyCode, taxType } }: InvoiceShop) =>
  taxType === 'GST' && isIndian(currencyCode);

const taxNumber = (number: Text, shop: InvoiceShop) =>
  number &&
  `${chargesIndianGst(shop) ? 'GSTIN' : fillLabel(shop.labels.tax_no, { tax: shop.environment.taxType })}: ${number}`;

const formatInvoiceNumber = ({ orderId }: Pick<Order, 'orderId'>, { environment }: InvoiceShop) =>
  `${environment.orderIdPrefix}${orderId!}`;

/** Uses Latin digits, as amounts do, and the Gregorian calendar. */
const formatDate = (date: Date, { environment: { timeZone }, language }: InvoiceShop) =>
  date.toLocaleDateString(`${language === 'en' ? 'en-GB' : language}-u-ca-gregory-nu-latn`, {
    dateStyle: 'medium',
    timeZone,
  });
