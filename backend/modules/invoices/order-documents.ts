import { isDeepStrictEqual } from 'node:util';
import sharp from 'sharp';
import type { FieldPath } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { orderBalance, paymentSplit, priceRefunds } from '#domain/order/order-balance';
import { resoldUnits } from '#domain/order/resold-units';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import type { BackendContext } from '#backend/context';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { buildCreditNote, buildInvoice, buildResaleInvoice, creditedPrice } from './build-invoice.ts';
import { loadInvoiceLanguage } from './invoice-labels.ts';
import { asInvoiced } from './invoiced-day.ts';
import type { Invoice } from './invoice.ts';
import { renderInWorker } from './pdf/render-in-worker.ts';

export type DocumentKind = 'invoice' | 'creditNote' | 'resaleInvoice';

/** The order field that links to each document. */
export const documentFields = {
  invoice: 'invoice',
  creditNote: 'creditNote',
  resaleInvoice: 'resale.order.invoice',
} as const satisfies Record<DocumentKind, FieldPath<Order>>;

/** Whether a credit note takes back the order, or what has come back of it. */
export const isCredited = (order: Order): boolean => creditedPrice(asInvoiced(order)) > 0;

/** Returns the order whose invoice lists this one: the purchase of a subscription has invoiced all of its deliveries. */
export async function readInvoicedOrder(
  order: Order,
  reader: Pick<DocumentStore | Transaction, 'read'>,
): Promise<Order> {
  const { purchaseOrderId } = order.subscription ?? {};
  return (purchaseOrderId && (await reader.read(`orders/${purchaseOrderId}`))) || order;
}

const billedAmounts = (order: Order) => [
  order.totalAmountToPaid,
  order.unavailablePrice ?? 0,
  order.payment.completed,
  // A return gets a credit note instead of another invoice.
  paymentSplit({ ...order, returnedPrice: 0 }),
];

/** Whether an invoice that was generated for `before` is wrong for `after`. */
export const isInvoiceOutdated = (before: Order, after: Order): boolean =>
  !isDeepStrictEqual(billedAmounts(before), billedAmounts(after));

/** A refund to the wallet counts as soon as it is owed, because it is credited in the same transaction. */
function creditedAmounts(credited: Order) {
  const order = asInvoiced(credited);
  const { toWallet, byHand } = priceRefunds(order);
  const { balance, cashback } = orderBalance(order).refund;
  return [order.returned, order.returnedPrice, roundMoney(toWallet + balance + cashback), byHand];
}

/** The same for any document. */
export function isDocumentOutdated(kind: DocumentKind, before: Order, after: Order): boolean {
  switch (kind) {
    case 'invoice':
      return isInvoiceOutdated(before, after);
    case 'creditNote':
      return !isDeepStrictEqual(creditedAmounts(before), creditedAmounts(after));
    case 'resaleInvoice':
      return !isDeepStrictEqual(resoldUnits(before), resoldUnits(after));
  }
}

/**
 * Renders and stores a document, and returns the link to it. An earlier version stays valid at its own URL. The link is empty if
 * a reseller has nothing to invoice any more, or if staff find that a return refunds nothing after all.
 */
export async function createDocument(kind: DocumentKind, order: WithId<Order>, backend: BackendContext) {
  const isEmpty =
    (kind === 'creditNote' && !isCredited(order)) ||
    (kind === 'resaleInvoice' && !resoldUnits(order).some(units => units > 0));
  if (isEmpty) return { status: '', url: '' };
  const content = await renderInWorker(await loadContent(kind, order, backend));
  const name = `${kind}-${order.orderId!}.pdf`;
  const [url] = await backend.files.save(`orders/${order.id}/invoices`, [{ name, content }]);
  return { status: 'generated', url: url! };
}

async function loadContent(
  kind: DocumentKind,
  order: WithId<Order>,
  backend: BackendContext,
): Promise<Invoice> {
  const [environment, store, payment, images, language] = await Promise.all([
    backend.environment(),
    readSettings(backend.store, 'settings/store'),
    readSettings(backend.store, 'payment/info'),
    readSettings(backend.store, 'settings/invoice'),
    loadInvoiceLanguage(backend.store),
  ]);
  const shop = { environment, store, payment, ...language };
  if (kind === 'resaleInvoice') return buildResaleInvoice(order, order.resale!, shop);
  return {
    ...(kind === 'invoice'
      ? buildInvoice(order, shop)
      : buildCreditNote(order, await readInvoicedOrder(order, backend.store), shop)),
    logo: await toPng(images.shopLogo),
    signature: await toPng(images.signature),
  };
}

/** An unreadable image is left out, so that it does not stop all invoices. */
async function toPng(dataUrl: string): Promise<Buffer | undefined> {
  const bytes = Buffer.from(dataUrl.split(',')[1] ?? '', 'base64');
  if (!bytes.length) return undefined;
  const resized = sharp(bytes).rotate().resize(480, 200, { fit: 'inside', withoutEnlargement: true });
  return resized
    .flatten({ background: 'white' })
    .png()
    .toBuffer()
    .catch(() => undefined);
}
