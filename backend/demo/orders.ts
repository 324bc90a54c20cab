import { builtInEnvironment } from '#domain/config/environment';
import { createCartItem } from '#domain/cart/create-cart-item';
import { inPieces } from '#domain/order/in-pieces';
import type { Order, OrderStatus } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { amountsToPay } from '#domain/pricing/amounts-to-pay';
import { priceLine } from '#domain/pricing/price-line';
import { calculateQuote } from '#domain/pricing/calculate-quote';
import type { Product } from '#domain/product/product';
import { addressesOf, demoUsers, type DemoUser } from './users.ts';
import { idOf } from './records.ts';
import { storeAddress, terms } from './settings.ts';

const hour = 60 * 60_000;

interface Bought {
  by: DemoUser;
  hoursAgo: number;
  /** How many of what, and in which pack. */
  goods: readonly (readonly [quantity: number, name: string, pack?: string])[];
  /** What has become of it, with the hours that each step took. */
  steps?: Partial<Record<OrderStatus, number>>;
  isFetched?: boolean;
  more?: Partial<Order>;
}

const { shopper, shopperWithLongName, deliveryAgent } = demoUsers;
const paidInCash = { completed: true, mode: 'cash', details: null } as const;
const toPayInCash = { ...paidInCash, completed: false };
const withAgent = { deliveryAgentId: deliveryAgent.uid };

/** The oldest first, as they were numbered. */
const bought: readonly Bought[] = [
  {
    by: shopper,
    hoursAgo: 26 * 24,
    goods: [
      [1, 'Matta rice, Palakkad', '5 kg'],
      [2, 'Coconut oil, cold-pressed', '500 ml'],
      [1, 'Mango pickle'],
      [3, 'Farm milk, full cream'],
    ],
    steps: { Confirmed: 1, Dispatched: 20, Delivered: 22 },
    more: { payment: paidInCash, deliveryStatus: 'delivered', ...withAgent },
  },
  {
    by: shopperWithLongName,
    hoursAgo: 15 * 24,
    goods: [
      [1, 'Silk sari'],
      [2, 'Brass lamp'],
    ],
    steps: { Rejected: 2 },
    more: {
      cancelData: { reason: 'The last one was sold in the shop this morning. We are sorry.', by: 'admin' },
    },
  },
  {
    by: shopper,
    hoursAgo: 9 * 24,
    goods: [
      [1, 'Birthday cake, caramel', '1 kg'],
      [2, 'Candles'],
      [1, 'Mixed bunch'],
    ],
    steps: { Confirmed: 1, Dispatched: 18, Delivered: 19 },
    more: { payment: paidInCash, deliveryStatus: 'delivered', ...withAgent },
  },
  {
    by: shopper,
    hoursAgo: 6 * 24,
    goods: [[6, 'Drinking water']],
    steps: { Cancelled: 1 },
    more: { cancelData: { reason: 'I ordered twice by mistake.', by: 'user' } },
  },
  {
    by: shopperWithLongName,
    hoursAgo: 28,
    goods: [
      [1, 'Pearl spot, cleaned', '1 kg'],
      [2, 'Prawns', '500 g'],
      [1, 'Ginger'],
      [2, 'Green chillies'],
    ],
    steps: { Confirmed: 2, Dispatched: 26 },
    more: { payment: toPayInCash, deliveryStatus: 'inProgress', ...withAgent },
  },
  {
    by: shopper,
    hoursAgo: 20,
    goods: [
      [2, 'Country eggs', '12'],
      [1, 'Milk bread'],
      [4, 'Croissant'],
      [1, 'Filter coffee, Wayanad', '250 g'],
      [1, 'Bananas, Robusta', '1 kg'],
    ],
    steps: { Confirmed: 1 },
    more: { payment: toPayInCash, deliveryStatus: 'notStarted', ...withAgent },
  },
  {
    by: shopperWithLongName,
    hoursAgo: 5,
    goods: [
      [1, 'Umbrella'],
      [2, 'Notebook, ruled'],
    ],
    isFetched: true,
  },
  {
    by: shopper,
    hoursAgo: 1,
    goods: [
      [1, 'Tomatoes', '1 kg'],
      [1, 'Onions', '1 kg'],
      [2, 'Spinach, Palak'],
      [1, 'Turmeric, Alleppey', '100 g'],
      [2, 'Sea salt'],
    ],
  },
];

export interface DemoOrder {
  path: string;
  placed: Order;
  /** What has happened to it since. */
  since: Partial<Order>;
}

export const orders = (now: Date, products: ReadonlyMap<string, Product>): readonly DemoOrder[] =>
  bought.map((order, index) => {
    const createdAt = new Date(now.getTime() - order.hoursAgo * hour);
    const steps = Object.entries({ Pending: 0, ...order.steps });
    return {
      path: `orders/demo-order-${index + 1}`,
      placed: placed(order, createdAt, products),
      since: {
        status: steps.at(-1)![0] as OrderStatus,
        timeline: Object.fromEntries(
          steps.map(([status, hours]) => [status, { time: new Date(createdAt.getTime() + hours * hour) }]),
        ),
        ...order.more,
      },
    };
  });

function placed(
  { by, goods, isFetched }: Bought,
  createdAt: Date,
  products: ReadonlyMap<string, Product>,
): Order {
  const { timeZone } = builtInEnvironment;
  const buyer = { uid: by.uid, isRetailer: false, at: createdAt, timeZone };
  const lines = goods.map(([quantity, name, pack]): OrderLine => {
    const product = { ...products.get(name)!, id: idOf(name) };
    const entry = product.priceList?.find(({ weight }) => weight === pack);
    return priceLine(createCartItem(product, { quantity, entry }, buyer), product, buyer, true);
  });
  const address = addressesOf(by, createdAt)[0]!;
  const quote = calculateQuote(lines, address.pincode, terms);
  const {
    isOnlyMembership: _,
    freeDeliveryByMembership: __,
    ...amounts
  } = amountsToPay({
    quote,
    isTaxed: true,
    ...(isFetched && { pickupCharges: 0 }),
  });
  return {
    orderId: null,
    status: 'Pending',
    createdAt,
    userId: by.uid,
    userName: by.name,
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
    storePickupObj: isFetched ? { storeAddress, charges: 0 } : {},
    instantDelivery: { selected: false },
    estimatedDeliveryTime: '',
    payment: { completed: false, mode: null, details: null },
    ...amounts,
    products: amounts.products.map(inPieces),
    totalMrp: quote.totalMrp,
    discountOnMrp: quote.discountOnMrp,
    couponId: '',
    couponName: '',
    extraChargeOnOrder: { name: terms.store.extraCharge?.chargeName ?? '', charge: quote.extraCharge },
  };
}
