import { includedTax, lineTotal, sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import type { GstBreakdown, OrderLine } from './order-line.ts';

interface ResaleParty {
  name: string;
  /** May be empty. */
  gstNo: string;
}

export interface ResaleCustomer extends ResaleParty {
  address: { complete: string; pincode: string; city: string; state: string; stateCode: string };
}

/** A reseller's record that the goods of an order were sold on. It is saved once. Amounts are not rounded. */
export interface OrderResale {
  reseller: ResaleParty;
  customer: ResaleCustomer;
  order: ResalePrices & {
    createdAt: Date;
    /** Both fields are empty until the invoice has been generated. */
    invoice: { status: string; url: string };
  };
}

interface ResalePrices {
  /** One entry per order line, in the same order. */
  products: readonly ResaleLine[];
  priceDetails: { subtotal: number; gst: number; resaleAt: number; purchasedAt: number; profit: number };
}

interface ResaleLine {
  /** Unit prices. `resaleAt` includes tax. */
  purchasedAt: number;
  resaleAt: number;
  /** Percent. */
  gst: number;
  gstObj: GstBreakdown;
  quantity: number;
}

/** What a reseller enters. The server calculates the rest of the record. */
export interface ResaleDetails extends Pick<OrderResale, 'reseller' | 'customer'> {
  /** The resale unit price of each order line. */
  prices: readonly number[];
}

export const MAX_RESALE_PRICE = 1_000_000_000;

/** The price of one unit or pack with its tax, before the order's discounts. */
export const purchasePrice = (line: OrderLine): number =>
  lineTotal(line, !!line.gstObj?.value) / line.quantity;

export const calculatePriceDetails = (lines: readonly OrderLine[], prices: readonly number[]): ResalePrices =>
  sumUp(
    lines.map((line, index) => ({
      purchasedAt: purchasePrice(line),
      resaleAt: prices[index] ?? 0,
      gst: line.gst || 0,
      quantity: line.quantity,
    })),
  );

/** Counts only what was sold on, see `resoldUnits`. Both the record and the reseller's invoice show the result. */
export const suppliedResale = (
  { products }: Pick<ResalePrices, 'products'>,
  units: readonly number[],
): ResalePrices =>
  sumUp(products.map((line, index) => ({ ...line, quantity: units[index] ?? line.quantity })));

function sumUp(lines: readonly Omit<ResaleLine, 'gstObj'>[]): ResalePrices {
  const products = lines.map((line): ResaleLine => {
    const { gst, resaleAt, quantity } = line;
    const total = includedTax(resaleAt, gst) * quantity;
    return { ...line, gstObj: { value: gst, total, cgst: gst / 2, sgst: gst / 2, igst: gst } };
  });
  const gst = sum(products.map(({ gstObj }) => gstObj.total));
  const resaleAt = sum(products.map(line => line.resaleAt * line.quantity));
  const purchasedAt = sum(products.map(line => line.purchasedAt * line.quantity));
  const profit = resaleAt - purchasedAt;
  return { products, priceDetails: { subtotal: resaleAt - gst, gst, resaleAt, purchasedAt, profit } };
}

/** Compares the prices as they are shown: after a discount, the purchase price can have more decimals. */
export const isUnderpriced = ({ purchasedAt, resaleAt }: Pick<ResaleLine, 'purchasedAt' | 'resaleAt'>) =>
  roundMoney(resaleAt) < roundMoney(purchasedAt);

/** Returns the index of the last line that would be sold at a loss, or -1. */
export const findUnderpricedLine = ({ products }: ResalePrices): number =>
  products.findLastIndex(isUnderpriced);
