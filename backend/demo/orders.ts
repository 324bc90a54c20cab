import { createCartItem } from '#domain/cart/create-cart-item';
import { recordRefund, splitRefund } from '#domain/order/order-balance';
import { toPerPieceLine } from '#domain/order/per-piece-line';
import { calcReturnPrice } from '#domain/order/returned-items';
import { markUnavailable, type LineCounts } from '#domain/order/edit-order';
import type {
  ManualPaymentMode,
  Order,
  OrderLedger,
  OrderStatus,
  PaymentClaim,
  PaymentMode,
} from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { isGateway, isPaidByProof } from '#domain/payment/surcharge';
import { amountsToPay } from '#domain/pricing/amounts-to-pay';
import { priceLine } from '#domain/pricing/price-line';
import { calculateQuote } from '#domain/pricing/calculate-quote';
import { roundMoney } from '#domain/pricing/round-money';
import type { Product } from '#domain/product/product';
import type { VendorStatusChange } from '#domain/vendor/vendor-order';
import { emojiImage } from './images/urls.ts';
import { buildAddresses, demoUsers, type DemoUser } from './users.ts';
import { slugify } from './records.ts';
import { demoPricing, pricingSettings, storeAddress } from './settings.ts';

const HOUR_MS = 60 * 60_000;

interface OrderSeed {
  customer: DemoUser;
  hoursAgo: number;
  /** The order lines. `pack` selects a price list entry by its weight. */
  items: readonly (readonly [quantity: number, name: string, pack?: string])[];
  /** The statuses the order went through, each with the hours since it was placed. */
  history?: Partial<Record<OrderStatus, number>>;
  isStorePickup?: boolean;
  /** How the order was paid in full. */
  paidWith?: PaymentMode;
  /** Half was paid through this gateway, and the rest is due in cash. */
  halfPaidWith?: PaymentMode;
  unavailable?: LineCounts;
  returned?: LineCounts;
  /** What the demo vendor reported about their lines. */
  vendorReport?: VendorStatusChange;
  overrides?: Partial<Order>;
}

const { shopper, shopperWithLongName, deliveryAgent } = demoUsers;
const toPayInCash = { completed: false, mode: 'cash', details: null } as const;
const withAgent = { deliveryAgentId: deliveryAgent.uid };

/** Oldest first, so that order numbers ascend with time. */
const orderSeeds: readonly OrderSeed[] = [
  {
    customer: shopper,
    hoursAgo: 26 * 24,
    items: [
      [1, 'Matta rice, Palakkad', '5 kg'],
      [2, 'Coconut oil, cold-pressed', '500 ml'],
      [1, 'Mango pickle'],
      [3, 'Farm milk, full cream'],
    ],
    vendorReport: { status: 'dispatched' },
    history: { Confirmed: 1, Dispatched: 20, Delivered: 22 },
    paidWith: 'cash',
    overrides: { deliveryStatus: 'delivered', ...withAgent },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 15 * 24,
    items: [
      [1, 'Silk sari'],
      [2, 'Brass lamp'],
    ],
    history: { Rejected: 2 },
    overrides: {
      cancelData: {
        reason: 'The last one was sold in the shop this morning. We are sorry.',
        by: 'Meera Nair (Store)',
      },
    },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 13 * 24,
    items: [[1, 'Brass lamp']],
    history: { Confirmed: 0, Dispatched: 5, Delivered: 7, Returned: 50 },
    paidWith: 'paypal',
    returned: { 0: 1 },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 12 * 24,
    items: [
      [2, 'Mango pickle'],
      [1, 'Sea salt'],
    ],
    history: { Confirmed: 0, Dispatched: 4, Delivered: 6 },
    paidWith: 'paytm',
    vendorReport: { status: 'dispatched' },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 11 * 24,
    items: [
      [4, 'Croissant'],
      [1, 'Milk bread'],
    ],
    history: { Confirmed: 0, Dispatched: 2, Delivered: 3 },
    paidWith: 'wallet',
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 10 * 24,
    items: [[1, 'Mixed bunch']],
    history: { Confirmed: 0, Dispatched: 20, Delivered: 23 },
    paidWith: 'cashfree',
  },
  {
    customer: shopper,
    hoursAgo: 9 * 24,
    items: [
      [1, 'Birthday cake, caramel', '1 kg'],
      [2, 'Candles'],
      [1, 'Mixed bunch'],
    ],
    history: { Confirmed: 1, Dispatched: 18, Delivered: 19 },
    paidWith: 'cash',
    overrides: { deliveryStatus: 'delivered', ...withAgent },
  },
  {
    customer: shopper,
    hoursAgo: 6 * 24,
    items: [[6, 'Drinking water']],
    history: { Cancelled: 1 },
    overrides: { cancelData: { reason: 'I ordered twice by mistake.', by: `${shopper.name} (User)` } },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 50,
    items: [
      [1, 'Filter coffee, Wayanad', '250 g'],
      [2, 'Notebook, ruled'],
    ],
    history: { Confirmed: 0, Dispatched: 22 },
    paidWith: 'stripe',
    overrides: { message: 'Sent by courier. Follow it at https://example.com/track/KL4471' },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 40,
    items: [
      [1, 'Matta rice, Palakkad', '5 kg'],
      [1, 'Black pepper, Wayanad', '100 g'],
    ],
    history: { Confirmed: 0 },
    paidWith: 'custom',
    vendorReport: { status: 'cancelled' },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 34,
    items: [
      [1, 'Birthday cake, caramel', '1 kg'],
      [1, 'Candles'],
      [1, 'Kashmiri chilli powder', '100 g'],
    ],
    history: { Confirmed: 0 },
    halfPaidWith: 'razorpay',
    vendorReport: { status: 'dispatched' },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 28,
    items: [
      [1, 'Pearl spot, cleaned', '1 kg'],
      [2, 'Prawns', '500 g'],
      [1, 'Ginger'],
      [2, 'Green chillies'],
    ],
    history: { Confirmed: 2, Dispatched: 26 },
    overrides: { payment: toPayInCash, deliveryStatus: 'inProgress', ...withAgent },
  },
  {
    customer: shopper,
    hoursAgo: 20,
    items: [
      [2, 'Country eggs', '12'],
      [1, 'Milk bread'],
      [4, 'Croissant'],
      [1, 'Filter coffee, Wayanad', '250 g'],
      [1, 'Bananas, Robusta', '1 kg'],
    ],
    history: { Confirmed: 1 },
    overrides: { payment: toPayInCash, deliveryStatus: 'notStarted', ...withAgent },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 12,
    items: [
      [2, 'Tomatoes', '1 kg'],
      [3, 'Spinach, Palak'],
      [1, 'Ginger'],
    ],
    history: { Confirmed: 0 },
    paidWith: 'razorpay',
    unavailable: { 1: 2 },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 9,
    items: [[1, 'Coconut oil, cold-pressed', '500 ml']],
    history: { Confirmed: 0 },
    paidWith: 'upiManual',
    vendorReport: { status: 'prepared' },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 8,
    items: [
      [1, 'Onions', '1 kg'],
      [2, 'Green chillies'],
      [3, 'Mango pickle'],
      [1, 'Sea salt'],
      [1, 'Prawns', '500 g'],
    ],
    history: { Confirmed: 1 },
    vendorReport: { status: 'notSet', unavailable: { 2: 1 } },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 7,
    items: [[1, 'Umbrella']],
    overrides: {
      autoConfirmOrder: true,
      payment: { completed: false, mode: null, details: null, status: 'failed' },
    },
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 6,
    items: [
      [2, 'Country eggs', '12'],
      [2, 'Farm milk, full cream'],
    ],
  },
  {
    customer: shopperWithLongName,
    hoursAgo: 5,
    items: [
      [1, 'Umbrella'],
      [2, 'Notebook, ruled'],
    ],
    isStorePickup: true,
  },
  {
    customer: shopper,
    hoursAgo: 1,
    items: [
      [1, 'Tomatoes', '1 kg'],
      [1, 'Onions', '1 kg'],
      [2, 'Spinach, Palak'],
      [1, 'Turmeric, Alleppey', '100 g'],
      [2, 'Sea salt'],
    ],
  },
];

interface DemoOrder {
  path: `orders/${string}`;
  placed: Order;
  /** The changes made to the order after it was placed. */
  updates: Partial<Order>;
  vendorReport: VendorStatusChange | undefined;
}

export const demoOrders = (now: Date, products: ReadonlyMap<string, Product>): readonly DemoOrder[] =>
  orderSeeds.map((order, index) => {
    const createdAt = new Date(now.getTime() - order.hoursAgo * HOUR_MS);
    const history = Object.entries({ Pending: 0, ...order.history });
    const placed = buildOrder(order, createdAt, products);
    const payment = paymentFields(order, placed);
    return {
      path: `orders/demo-order-${index + 1}`,
      placed,
      vendorReport: order.vendorReport,
      updates: {
        status: history.at(-1)![0] as OrderStatus,
        timeline: Object.fromEntries(
          history.map(([status, hours]) => [
            status,
            { time: new Date(createdAt.getTime() + hours * HOUR_MS) },
          ]),
        ),
        ...payment,
        ...(order.unavailable && markUnavailable({ ...placed, ...payment }, order.unavailable)),
        ...(order.returned && returnItems({ ...placed, ...payment }, order.returned)),
        ...order.overrides,
      },
    };
  });

/** Staff have paid back their price outside the app. */
function returnItems(order: Order, returned: LineCounts): Partial<Order> {
  const returnedPrice = calcReturnPrice(order, returned);
  const refund = recordRefund(order, splitRefund(order, returnedPrice), 'byHand');
  return { returned, returnedPrice, ledger: { ...order.ledger!, ...refund } };
}

const paymentProofs: Record<ManualPaymentMode, () => Partial<PaymentClaim>> = {
  upiManual: () => ({ screenshot: emojiImage('🧾').url }),
  custom: () => ({ screenshot: '', optionName: 'Bank transfer', textDetails: 'Reference 4471 0925' }),
};

/** The fields that a payment leaves on an order. Its ledger entry is merged into the stored ledger. */
function paymentFields(
  { paidWith: mode, halfPaidWith }: OrderSeed,
  { totalAmountToPaid: total }: Order,
): Partial<Order> {
  const ledger = (paid: OrderLedger['paid']) => ({ paid }) as OrderLedger;
  if (halfPaidWith) {
    const amount = roundMoney(total / 2);
    const cod = roundMoney(total - amount);
    return {
      autoConfirmOrder: true,
      payment: { ...toPayInCash, details: { amount: cod } },
      partialPayment: { status: true, cod, online: { amount, completed: true, mode: halfPaidWith } },
      ledger: ledger({ online: amount }),
    };
  }
  if (!mode) return {};
  // Staff have not checked it yet.
  if (isPaidByProof(mode))
    return {
      autoConfirmOrder: true,
      claim: { mode, amount: total, walletAmount: 0, cashbackAmount: 0, ...paymentProofs[mode]() },
    };
  const source = mode === 'wallet' ? 'wallet' : isGateway(mode) ? 'online' : 'other';
  return {
    autoConfirmOrder: mode !== 'cash',
    payment: { completed: true, mode, details: null },
    ...(mode === 'wallet' && { walletAmount: total }),
    ledger: ledger({ [source]: total }),
  };
}

function buildOrder(
  { customer: by, items, isStorePickup }: OrderSeed,
  createdAt: Date,
  products: ReadonlyMap<string, Product>,
): Order {
  const pricing = demoPricing(by.uid, createdAt);
  const lines = items.map(([quantity, name, pack]): OrderLine => {
    const product = { ...products.get(name)!, id: slugify(name) };
    const entry = product.priceList?.find(({ weight }) => weight === pack);
    return priceLine(createCartItem(product, { quantity, entry }, pricing), product, pricing, true);
  });
  const address = buildAddresses(by, createdAt)[0]!;
  const quote = calculateQuote(lines, address.pincode, pricingSettings);
  const {
    isOnlyMembership: _,
    freeDeliveryByMembership: __,
    deliverability: ___,
    ...amounts
  } = amountsToPay({
    quote,
    isTaxed: true,
    ...(isStorePickup && { pickupCharges: 0 }),
  });
  return {
    orderId: null,
    status: 'Pending',
    createdAt,
    userId: by.uid,
    userName: by.name,
    isPhoneVerified: true,
    msgId: `order-${createdAt.getTime()}`,
    discount: 0,
    region: '',
    vendorId: '',
    autoConfirmOrder: false,
    metaData: { source: 'android', inventoryManaged: true },
    address,
    billingAddress: address,
    ...(address.lat && address.lng && { deliveryLatLng: { lat: address.lat, lng: address.lng } }),
    customerGstNo: '',
    scheduledDate: '',
    scheduledTime: '',
    storePickupObj: isStorePickup ? { storeAddress, charges: 0 } : {},
    instantDelivery: { selected: false },
    estimatedDeliveryTime: '',
    payment: { completed: false, mode: null, details: null },
    ...amounts,
    products: amounts.products.map(toPerPieceLine),
    totalMrp: quote.totalMrp,
    discountOnMrp: quote.discountOnMrp,
    couponId: '',
    couponName: '',
    extraChargeOnOrder: {
      name: pricingSettings.store.extraCharge?.chargeName ?? '',
      charge: quote.extraCharge,
    },
  };
}
