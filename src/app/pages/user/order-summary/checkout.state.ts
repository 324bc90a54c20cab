import { computed, inject, Injectable, signal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import type { WithId } from '#domain/cloud/values';
import { lacksPincode } from '#domain/delivery/delivers-to';
import { isOptionAvailable } from '#domain/delivery/delivery-options';
import type { CustomDeliveryOption, DayOfSlots, DeliverySettings } from '#domain/delivery/delivery-settings';
import { isSameSlot, isSlotOpen } from '#domain/delivery/delivery-slots';
import {
  getDeliveryMethods,
  needsDeliveryTime,
  type DeliveryMethod,
} from '#domain/delivery/delivery-methods';
import { activeMembership } from '#domain/membership/active-membership';
import { canSupplyFreeProduct } from '#domain/order/free-product-item';
import type { FreeProductOffer } from '#domain/order/free-product-offer';
import type { TimeSlot } from '#domain/time/time-slot';
import type { OrderLine } from '#domain/order/order-line';
import type { AppliedCoupon, OrderQuote } from '#domain/order/order-quote';
import { amountsToPay, bestFreeProductOffer, toFreeOrderLine } from '#domain/pricing/amounts-to-pay';
import { isTaxed } from '#domain/pricing/calculate-quote';
import type { Settings } from '#domain/settings/read-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import { formatLongDate } from '#domain/time/shop-day';
import type { DeliveryTime } from '#app/components/order/delivery-slot/delivery-slot.component';
import type { FieldError } from '#app/components/ui/field-error/field-error.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { serverValue } from '#app/platform/signals/server-value';
import type { StoredChoices } from '#app/platform/storage/stored-values';
import { CheckoutChoices, lineKey } from '#app/services/order/checkout-choices';
import type { CheckoutFields } from '#app/services/order/order.topics';
import { CurrentUser } from '#app/services/user/current-user';
import type { CheckoutAddresses } from '#app/services/user/user-addresses';

/** Id of the shop's default delivery option, as opposed to the named custom options. */
export const STANDARD_DELIVERY = 'standard';

export const METHOD_LABELS: Record<DeliveryMethod, LabelKey> = {
  delivery: 'ORDER_SUMMARY.delivery_schedule',
  instant: 'ORDER_SUMMARY.instant',
  estimated: 'ORDER_SUMMARY.regular_delivery',
  default_delivery: 'ORDER_SUMMARY.delivery',
  pickup: 'ORDER_SUMMARY.store_pickup',
};

/** State of the checkout page: the items, the server's responses, and what follows from them and the customer's choices. */
@Injectable()
export class CheckoutState {
  readonly choices = inject(CheckoutChoices);
  private readonly app = inject(NativeApp);
  private readonly clock = inject(ServerClock);
  private readonly labels = inject(LabelService);
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  readonly items = signal<readonly WithId<CartItem>[]>([]);
  /** The items with the customer's notes. */
  readonly lines = computed(() => {
    const { notes } = this.choices.current();
    return this.items().map(item => ({ ...item, commentMsg: notes?.[lineKey(item)] ?? item.commentMsg }));
  });
  readonly addresses = signal<CheckoutAddresses | undefined>(undefined);
  readonly address = computed(() => this.addresses()?.address);
  /** The copy on the device until the server has answered. */
  readonly store = serverValue<Partial<StoreSettings>>();

  // Loaded from the server; undefined until the response arrives.
  /** Follows the stored record, because a membership can begin or end while the page is open. */
  readonly user = inject(CurrentUser).record.asReadonly();
  readonly payment = signal<Settings<'payment/info'> | undefined>(undefined);
  readonly deliverySettings = signal<Partial<DeliverySettings> | undefined>(undefined);
  readonly customOptions = serverValue<readonly WithId<CustomDeliveryOption>[]>();
  readonly managedSlots = serverValue<readonly WithId<DayOfSlots>[]>();
  readonly offers = signal<readonly FreeProductOffer[] | undefined>(undefined);
  readonly exclusiveVendors = serverValue<readonly string[]>();
  readonly quote = signal<OrderQuote | undefined>(undefined);

  /** The note that is too long to be sent. */
  readonly noteError = signal<FieldError | undefined>(undefined);
  readonly couponCode = computed(() => this.choices.current().couponCode);
  /** The coupon that the server has accepted for a quote. */
  readonly acceptedCoupon = signal<(AppliedCoupon & { code: string; quote: OrderQuote }) | undefined>(
    undefined,
  );
  /** The chosen coupon, once the server has accepted it for the current quote. */
  readonly coupon = computed(() => {
    const accepted = this.acceptedCoupon();
    const isCurrent = accepted?.quote === this.quote() && accepted?.code === this.couponCode();
    return isCurrent ? accepted : undefined;
  });
  readonly customerGstNo = computed(
    () => this.choices.current().customerGstNo ?? this.user()?.customerGstNo ?? '',
  );

  /** The choices are kept while the cart changes, but apply only if the page offers them for the items that are in it now. */
  private readonly offeredChoices = computed((): StoredChoices => {
    const { deliveryOption, method, time } = this.choices.current();
    if (this.isOnlyMembership()) return {};
    return needsDeliveryTime(this.lines()) ? { deliveryOption, method, time } : { deliveryOption };
  });
  /** The options available at the shipping address, with the standard option first. */
  readonly deliveryOptions = computed((): WithId<CustomDeliveryOption>[] => {
    const address = this.address();
    const offered = this.customOptions()?.filter(option => address && isOptionAvailable(address, option));
    return [{ ...this.deliverySettings(), id: STANDARD_DELIVERY }, ...(offered ?? [])];
  });
  readonly chosenOption = computed(() => {
    const options = this.deliveryOptions();
    return options.find(({ id }) => id === this.offeredChoices().deliveryOption) ?? options[0]!;
  });

  /** Whether the delivery is charged by a distance that cannot be determined now. */
  readonly isDistanceUnknown = computed(() => this.amounts()?.deliverability === 'distance_unknown');
  readonly lacksPincode = computed(() => {
    const address = this.address();
    return !!address && lacksPincode(address, this.chosenOption());
  });
  /** Why the order cannot be delivered to the address. */
  readonly deliveryProblem = computed((): LabelKey | undefined => {
    if (this.isDistanceUnknown()) return 'ORDER_SUMMARY.delivery_distance_unknown';
    if (this.amounts()?.deliverability !== 'not_deliverable') return undefined;
    return this.lacksPincode() ? 'NEW_ADDRESS.please_enter_pincode' : 'ORDER_SUMMARY.order_not_deliverable';
  });
  /** The ids of the products that cannot be delivered to the address, because its region does not have them. */
  readonly notInRegion = computed((): readonly string[] =>
    this.method() === 'pickup' ? [] : (this.quote()?.notInRegion ?? []),
  );
  /** Recalculated with every quote, because the date can change while the page stays open. */
  readonly delivery = computed(() =>
    getDeliveryMethods(this.chosenOption(), {
      estimatedTime: this.quote()?.delivery.estimatedDeliveryTime,
      storeAddress: this.store()?.storeAddress,
      managedDays: this.managedSlots(),
      now: this.clock.now(),
      timeZone: this.timeZone,
    }),
  );
  /** An order that contains only a membership needs no delivery. */
  readonly isOnlyMembership = computed(
    () => this.lines().length === 1 && this.lines()[0]!.orderType === 'membership',
  );
  readonly method = computed(() => {
    if (this.isOnlyMembership()) return undefined;
    const { methods } = this.delivery();
    return methods.find(method => method === this.offeredChoices().method) ?? methods[0];
  });
  /** The selected day and slot, as long as they are still available. */
  readonly schedule = computed((): DeliveryTime => {
    const { dates, slots } = this.delivery();
    const chosen = this.offeredChoices().time;
    const day = dates.days.find(offered => offered.getTime() === chosen?.day?.getTime());
    if (!day || this.method() !== 'delivery') return {};
    const isOpen = (slot: TimeSlot) => isSlotOpen(slot, day, dates, this.managedSlots() ?? [], this.timeZone);
    return { day, slot: slots.find(slot => chosen?.slot && isSameSlot(slot, chosen.slot) && isOpen(slot)) };
  });

  readonly amounts = computed(() => {
    const [quote, payment, user] = [this.quote(), this.payment(), this.user()];
    if (!quote || !payment || !user || !this.deliverySettings() || !this.offers()) return undefined;
    if (!this.customOptions() || !this.managedSlots() || !this.exclusiveVendors()) return undefined;
    return amountsToPay({
      quote,
      isTaxed: isTaxed({ payment }),
      coupon: this.coupon()?.details,
      pickupCharges: this.method() === 'pickup' ? this.delivery().pickupCharges : undefined,
      membership: activeMembership(user, this.clock.now()),
    });
  });

  private readonly offersInStock = computed(() =>
    (this.offers() ?? []).filter(({ freeProduct }) => canSupplyFreeProduct(freeProduct, this.lines())),
  );
  private readonly freeProductOffer = computed(() =>
    bestFreeProductOffer(this.offersInStock(), this.amounts()?.orderValue ?? 0),
  );
  /** Amount still needed for the lowest free-product offer: 0 once it is reached, undefined without offers. */
  readonly amountToFreeProduct = computed(() => {
    const offers = this.offersInStock();
    const amounts = this.amounts();
    if (!offers.length || !amounts) return undefined;
    return Math.max(0, Math.min(...offers.map(({ orderAmount }) => orderAmount)) - amounts.orderValue);
  });

  /** The lines as priced by the server, with the customer's notes and any free product. */
  readonly products = computed((): readonly OrderLine[] => {
    const priced = this.amounts()?.products ?? [];
    const freeProductOffer = this.freeProductOffer();
    // A line from an earlier order can have a note, which the customer cannot see if the shop has turned notes off.
    const allowComment = this.store()?.allowComment;
    const lines = priced.map((line, index) => ({
      ...line,
      commentMsg: allowComment ? (this.lines()[index]?.commentMsg ?? line.commentMsg) : '',
    }));
    return freeProductOffer ? [...lines, toFreeOrderLine(freeProductOffer)] : lines;
  });

  readonly canChooseDelivery = computed(() => this.method() !== undefined && needsDeliveryTime(this.lines()));
  /** Whether there is anything to choose or to read: a shop may have neither a schedule nor pickup nor a delivery time. */
  readonly hasDeliveryDetails = computed(() => {
    const { methods, expectedOn } = this.delivery();
    return (
      this.canChooseDelivery() && (methods.length > 1 || methods[0] !== 'default_delivery' || !!expectedOn)
    );
  });

  /** What the customer has chosen and cannot have any more. The page shows the default instead. */
  readonly lostChoice = computed((): string | undefined => {
    const { deliveryOption, method, time } = this.offeredChoices();
    if (!this.amounts() || !this.store()) return undefined;
    const explain = (type: string) => this.labels.get('ORDER_SUMMARY.delivery_type_not_available', { type });
    if (deliveryOption && deliveryOption !== this.chosenOption().id) return explain(deliveryOption);
    if (!this.canChooseDelivery()) return undefined;
    if (method && method !== this.method()) return explain(this.labels.get(METHOD_LABELS[method]));
    const { day, slot } = this.schedule();
    return (time?.day && !day) || (time?.slot && !slot)
      ? this.labels.get('ORDER_SERVICE.delivery_time_taken')
      : undefined;
  });

  /** The order fields to submit. Undefined until all required data has loaded. */
  readonly order = computed((): CheckoutFields | undefined => {
    const [quote, amounts, method, delivery] = [this.quote(), this.amounts(), this.method(), this.delivery()];
    const [addresses, freeProductOffer, store] = [this.addresses(), this.freeProductOffer(), this.store()];
    const [coupon, { accountType, couponCode, documents = [] }] = [this.coupon(), this.choices.current()];
    if (!quote || !amounts || !addresses || !store || (couponCode && !coupon)) return undefined;
    const hasEstimatedDate = method === 'estimated' || method === 'default_delivery';
    const option = this.chosenOption().id;
    return {
      productsPrice: amounts.productsPrice,
      totalMrp: quote.totalMrp,
      discountOnMrp: quote.discountOnMrp,
      couponId: coupon?.data.couponId ?? '',
      couponName: coupon?.code ?? '',
      couponDiscount: amounts.couponDiscount,
      membershipDiscount: amounts.membershipDiscount,
      delivery: amounts.delivery,
      deliveryOption: option === STANDARD_DELIVERY ? '' : option,
      deliveryGstObj: amounts.deliveryGstObj,
      defaultGst: amounts.defaultGst,
      extraChargeOnOrder: { name: store.extraCharge?.chargeName ?? '', charge: quote.extraCharge },
      totalAmountToPaid: amounts.totalAmountToPaid,
      freeProductsAdded: freeProductOffer ? [freeProductOffer.id] : [],
      billingAddress: addresses.billingAddress,
      customerGstNo: accountType === 'business' ? this.customerGstNo().trim() : '',
      autoConfirmOrder: this.payment()?.autoConfirmOrder ?? false,
      scheduledDate: this.schedule().day ?? '',
      scheduledTime: this.schedule().slot ?? '',
      storePickupObj:
        method === 'pickup'
          ? { storeAddress: { ...store.storeAddress }, charges: delivery.pickupCharges }
          : {},
      instantDelivery:
        method === 'instant' ? { selected: true, time: delivery.instantTime } : { selected: false },
      estimatedDeliveryTime:
        hasEstimatedDate && delivery.expectedOn ? formatLongDate(delivery.expectedOn, this.timeZone) : '',
      uploadedDoc: {
        name: store.allowImageUpload?.isActive ? store.allowImageUpload.name : '',
        uploads: documents.map(url => ({ url })),
      },
      metaData: { source: this.app.isAndroid ? 'android' : 'ios', inventoryManaged: true },
    };
  });

  /** Discards the server's responses, so that no order is based on stale data or on another address. */
  clearServerData(): void {
    this.payment.set(undefined);
    this.deliverySettings.set(undefined);
    this.quote.set(undefined);
  }

  setComment(index: number, commentMsg: string): void {
    this.noteError.set(undefined);
    const { notes } = this.choices.current();
    this.choices.update({ notes: { ...notes, [lineKey(this.items()[index]!)]: commentMsg } });
  }

  /** Whatever else is shown of the delivery counts as chosen, too: it may be the default for a lost choice. */
  chooseDelivery(change: Pick<StoredChoices, 'method' | 'time' | 'couponCode'> = {}): void {
    this.choices.update({
      deliveryOption: this.chosenOption().id,
      method: this.method(),
      time: this.schedule(),
      ...change,
    });
  }
}
