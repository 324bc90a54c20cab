import { randomUUID } from 'node:crypto';
import type { CartItem } from '#domain/cart/cart-item';
import { createCartItem } from '#domain/cart/create-cart-item';
import { refreshCartItem } from '#domain/cart/refresh-cart-item';
import type { StoredDocument } from '#domain/cloud/protocol';
import type { WithId } from '#domain/cloud/values';
import { activeMembership } from '#domain/membership/active-membership';
import type { Order } from '#domain/order/order';
import type { AppliedCoupon, OrderQuote } from '#domain/order/order-quote';
import type { StatusChangeResult } from '#domain/order/status-transitions';
import { amountsToPay } from '#domain/pricing/amounts-to-pay';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { RecordAt } from '#domain/cloud/document-types';
import type { Address } from '#domain/user/address';
import type { TestClient } from '#backend/testing/test-client';

export const homeAddress: Address = {
  ...{ name: 'Asha', address: '12, Princess Street', city: 'Kochi', state: 'Kerala', stateCode: '32' },
  ...{ pincode: '682001', phoneNo: '+919000000001', createdAt: new Date(0), defaultAddress: true },
  ...{ lat: null, lng: null },
};

export interface OrderInput {
  /** Product id, quantity and the `weight` of a pack. */
  items?: readonly (readonly [id: string, quantity: number, pack?: string])[];
  lines?: readonly Partial<CartItem>[];
  coupon?: string;
  address?: Address;
  option?: string;
  /** Selects store pickup, with this charge. */
  pickupCharges?: number;
  fields?: Partial<Order>;
}

/** Runs the checkout as the app does, with the same requests and the same domain functions. */
export class TestShopper {
  readonly client: TestClient;
  readonly uid: string;

  constructor(client: TestClient, uid: string) {
    this.client = client;
    this.uid = uid;
  }

  /** Builds the order that the app would submit, with the total that the app would show. */
  async order(input: OrderInput): Promise<Order> {
    const { address = homeAddress, option, pickupCharges } = input;
    const products = [...(input.lines ?? []), ...(await this.cart(input.items ?? []))];
    const quote = await this.call<OrderQuote>('orders-getOrderPaymentDetails', {
      address,
      products,
      ...(option && { customDeliverySettings: { id: option } }),
    });
    const applied = input.coupon
      ? await this.call<AppliedCoupon>('orders-verifyCouponCode', {
          code: input.coupon,
          paymentDetails: quote,
        })
      : undefined;
    const user = await this.read(`users/${this.uid}`);
    const amounts = amountsToPay({
      quote,
      isTaxed: (await this.read('payment/info')).isGstApplicable ?? true,
      coupon: applied?.details,
      pickupCharges,
      membership: activeMembership(user, new Date()),
    });
    const { isOnlyMembership: _, freeDeliveryByMembership: __, ...prices } = amounts;
    return {
      ...{ orderId: null, status: 'Pending', createdAt: new Date(), discount: 0, region: '', vendorId: '' },
      ...{ userId: this.uid, userName: user.name, msgId: randomUUID().replaceAll('-', '') },
      payment: { completed: false, mode: null, details: null },
      ...{ autoConfirmOrder: false, metaData: { source: 'android', inventoryManaged: true } },
      ...{ address, billingAddress: address, customerGstNo: '' },
      ...{
        scheduledDate: '',
        scheduledTime: '',
        estimatedDeliveryTime: '',
        instantDelivery: { selected: false },
      },
      storePickupObj: pickupCharges === undefined ? {} : { storeAddress: {}, charges: pickupCharges },
      ...{ totalMrp: quote.totalMrp, discountOnMrp: quote.discountOnMrp },
      ...{ couponId: applied?.data.couponId ?? '', couponName: input.coupon ?? '' },
      ...prices,
      deliveryOption: option ?? '',
      extraChargeOnOrder: { name: '', charge: quote.extraCharge },
      freeProductsAdded: [],
      ...input.fields,
    };
  }

  /** Submits the order and returns it as stored. */
  async place(order: Order, id: string = randomUUID()): Promise<WithId<Order>> {
    const write = { kind: 'set', path: `orders/${id}`, data: order } as const;
    await this.client.request({ do: 'write', writeId: randomUUID(), writes: [write] });
    return this.read(`orders/${id}`);
  }

  cancelOrder({ orderId }: Pick<Order, 'orderId'>, reason = ''): Promise<StatusChangeResult> {
    return this.call('orders-changeStatus', { orderId, status: 'Cancelled', reason });
  }

  write(path: string, data: object): Promise<unknown> {
    return this.client.write(path, data);
  }

  call<Result>(name: string, argument: unknown): Promise<Result> {
    return this.client.request({ do: 'call', name, argument });
  }

  async read<Path extends string>(path: Path): Promise<WithId<RecordAt<Path>>> {
    const found = await this.client.request<StoredDocument | null>({ do: 'read', path });
    return { ...found?.data, id: path.slice(path.lastIndexOf('/') + 1) } as WithId<RecordAt<Path>>;
  }

  /** Builds cart items and refreshes them, as the app does before checkout. */
  private async cart(items: NonNullable<OrderInput['items']>): Promise<CartItem[]> {
    const { subRole } = await this.read(`users/${this.uid}`);
    const { RFQFeature = false } = await this.read('settings/environment');
    const pricing: PricingContext = {
      uid: this.uid,
      isRetailer: subRole === 'retailer',
      RFQFeature,
      at: new Date(),
      timeZone: 'Asia/Kolkata',
    };
    return Promise.all(
      items.map(async ([id, quantity, pack]) => {
        const product = await this.read(`products/${id}`);
        const entry = product.priceList?.find(({ weight }) => weight === pack);
        return refreshCartItem(createCartItem(product, { quantity, entry }, pricing), product, pricing, true);
      }),
    );
  }
}
