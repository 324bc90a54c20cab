import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { isSameItem } from '#domain/cart/cart-price';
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
import type { User } from '#domain/user/user';
import type { DeliveryTime } from '#app/components/order/delivery-slot/delivery-slot.component';
import type { FieldError } from '#app/components/ui/field-error/field-error.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { serverValue } from '#app/platform/signals/server-value';
import type { CheckoutFields, CommentImages } from '#app/services/order/order.topics';
import { CurrentUser } from '#app/services/user/current-user';
import type { CheckoutAddresses } from '#app/services/user/user-addresses';

/** Id of the shop's default delivery option, as opposed to the named custom options. */
export const STANDARD_DELIVERY = 'standard';

/** State of the checkout page: locally stored data, server responses and the customer's selections. */
@Injectable()
export class CheckoutState {
  private readonly app = inject(NativeApp);
  private readonly clock = inject(ServerClock);
  private readonly currentUser = inject(CurrentUser);
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  readonly lines = signal<readonly WithId<CartItem>[]>([]);
  readonly addresses = signal<CheckoutAddresses | undefined>(undefined);
  readonly address = computed(() => this.addresses()?.address);
  /** The copy on the device until the server has answered. */
  readonly store = serverValue<Partial<StoreSettings>>();

  // Loaded from the server; undefined until the response arrives.
  /** Follows the stored record, because a membership can begin or end while the page is open. */
  readonly user = linkedSignal<Partial<User> | undefined>(() => this.currentUser.record());
  readonly payment = signal<Settings<'payment/info'> | undefined>(undefined);
  readonly deliverySettings = signal<Partial<DeliverySettings> | undefined>(undefined);
  readonly customOptions = serverValue<readonly WithId<CustomDeliveryOption>[]>();
  readonly managedSlots = serverValue<readonly WithId<DayOfSlots>[]>();
  readonly offers = signal<readonly FreeProductOffer[] | undefined>(undefined);
  readonly exclusiveVendors = serverValue<readonly string[]>();
  readonly quote = signal<OrderQuote | undefined>(undefined);

  readonly deliveryOption = signal(STANDARD_DELIVERY);
  readonly chosenMethod = signal<DeliveryMethod | undefined>(undefined);
  readonly chosenTime = signal<DeliveryTime>({});
  /** The note that is too long to be sent. */
  readonly noteError = signal<FieldError | undefined>(undefined);
  readonly accountType = signal<'personal' | 'business'>('personal');
  readonly customerGstNo = signal('');
  readonly commentImages = signal<CommentImages>({});
  readonly documents = signal<readonly string[]>([]);
  readonly coupon = signal<(AppliedCoupon & { code: string }) | undefined>(undefined);
  /** The code of a coupon that is being verified again, because the quote it was applied to has been replaced. */
  readonly couponCodeToRestore = signal('');

  /** The options available at the shipping address, with the standard option first. */
  readonly deliveryOptions = computed((): WithId<CustomDeliveryOption>[] => {
    const address = this.address();
    const offered = this.customOptions()?.filter(option => address && isOptionAvailable(address, option));
    return [{ ...this.deliverySettings(), id: STANDARD_DELIVERY }, ...(offered ?? [])];
  });
  readonly chosenOption = computed(() =>
    this.deliveryOptions().find(({ id }) => id === this.deliveryOption()),
  );

  /** Whether the delivery is charged by a distance that cannot be determined now. */
  readonly isDistanceUnknown = computed(() => this.amounts()?.deliverability === 'distance_unknown');
  readonly lacksPincode = computed(() => {
    const address = this.address();
    return !!address && lacksPincode(address, this.chosenOption() ?? {});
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
    getDeliveryMethods(this.chosenOption() ?? {}, {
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
    return methods.find(method => method === this.chosenMethod()) ?? methods[0];
  });
  /** The selected day and slot, as long as they are still available. */
  readonly schedule = computed((): DeliveryTime => {
    const { dates, slots } = this.delivery();
    const chosen = this.chosenTime();
    const day = dates.days.find(offered => offered.getTime() === chosen.day?.getTime());
    if (!day || this.method() !== 'delivery') return {};
    const isOpen = (slot: TimeSlot) => isSlotOpen(slot, day, dates, this.managedSlots() ?? [], this.timeZone);
    return { day, slot: slots.find(slot => chosen.slot && isSameSlot(slot, chosen.slot) && isOpen(slot)) };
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

  /** The order fields to submit. Undefined until all required data has loaded. */
  readonly order = computed((): CheckoutFields | undefined => {
    const [quote, amounts, method, delivery] = [this.quote(), this.amounts(), this.method(), this.delivery()];
    const [addresses, freeProductOffer, store] = [this.addresses(), this.freeProductOffer(), this.store()];
    if (!quote || !amounts || !addresses || !store || this.couponCodeToRestore()) return undefined;
    const hasEstimatedDate = method === 'estimated' || method === 'default_delivery';
    const option = this.chosenOption()?.id ?? STANDARD_DELIVERY;
    return {
      productsPrice: amounts.productsPrice,
      totalMrp: quote.totalMrp,
      discountOnMrp: quote.discountOnMrp,
      couponId: this.coupon()?.data.couponId ?? '',
      couponName: this.coupon()?.code ?? '',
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
      customerGstNo: this.accountType() === 'business' ? this.customerGstNo().trim() : '',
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
        uploads: this.documents().map(url => ({ url })),
      },
      metaData: { source: this.app.isAndroid ? 'android' : 'ios', inventoryManaged: true },
    };
  });

  /** Discards the server's responses, so that no order is based on stale data or on another address. */
  clearServerData(): void {
    this.couponCodeToRestore.update(code => this.coupon()?.code ?? code);
    this.coupon.set(undefined);
    this.user.set(undefined);
    this.payment.set(undefined);
    this.deliverySettings.set(undefined);
    this.quote.set(undefined);
  }

  /** Keeps the notes that the customer typed before leaving the page. A "buy now" line has no id. */
  restoreLines(lines: readonly WithId<CartItem>[]): void {
    const noteOf = (line: WithId<CartItem>) =>
      this.lines().find(typed => typed.id === line.id && isSameItem(typed, line))?.commentMsg;
    this.lines.set(lines.map(line => ({ ...line, commentMsg: noteOf(line) ?? line.commentMsg })));
  }

  setComment(index: number, commentMsg: string): void {
    this.noteError.set(undefined);
    this.lines.update(lines => lines.map((line, i) => (i === index ? { ...line, commentMsg } : line)));
  }
}
