import { computed, inject, Injectable, signal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import type { WithId } from '#domain/cloud/values';
import { isOptionAvailable } from '#domain/delivery/delivery-options';
import type { CustomDeliveryOption, DayOfSlots, DeliverySettings } from '#domain/delivery/delivery-settings';
import { isSameSlot, isSlotOpen } from '#domain/delivery/delivery-slots';
import { getDeliveryMethods, type DeliveryMethod } from '#domain/delivery/delivery-methods';
import { activeMembership } from '#domain/membership/active-membership';
import type { FreeProductOffer } from '#domain/order/free-product-offer';
import type { TimeSlot } from '#domain/time/time-slot';
import type { OrderLine } from '#domain/order/order-line';
import type { AppliedCoupon, OrderQuote } from '#domain/order/order-quote';
import { amountsToPay, bestFreeProductOffer, freeLine } from '#domain/pricing/amounts-to-pay';
import { isTaxed } from '#domain/pricing/calculate-quote';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import { formatLongDate } from '#domain/time/shop-day';
import type { Address } from '#domain/user/address';
import type { User } from '#domain/user/user';
import type { DeliveryTime } from '#app/components/order/delivery-slot/delivery-slot.component';
import { ConfigService } from '#app/platform/config/config.service';
import { NativeApp } from '#app/platform/device/native-app';
import type { CheckoutFields, CommentImages } from '#app/services/order/order.topics';

/** The shop's ordinary delivery, beside the options that have names of their own. */
export const standard = 'standard';

/** What is being ordered: what the phone remembers, what the shop answers and what the shopper chooses. */
@Injectable()
export class CheckoutState {
  private readonly app = inject(NativeApp);
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  readonly lines = signal<readonly WithId<CartItem>[]>([]);
  readonly address = signal<Address | undefined>(undefined);
  readonly billingAddress = signal<Address | undefined>(undefined);
  readonly store = signal<Partial<StoreSettings>>({});

  // Undefined until the shop has answered.
  readonly user = signal<Partial<User> | undefined>(undefined);
  readonly payment = signal<PaymentInfo | undefined>(undefined);
  readonly deliverySettings = signal<Partial<DeliverySettings> | undefined>(undefined);
  readonly customOptions = signal<readonly WithId<CustomDeliveryOption>[]>([]);
  readonly managedSlots = signal<readonly WithId<DayOfSlots>[]>([]);
  readonly offers = signal<readonly FreeProductOffer[] | undefined>(undefined);
  readonly quote = signal<OrderQuote | undefined>(undefined);

  readonly deliveryOption = signal(standard);
  readonly chosenWay = signal<DeliveryMethod | undefined>(undefined);
  readonly chosenTime = signal<DeliveryTime>({});
  readonly accountType = signal<'personal' | 'business'>('personal');
  readonly customerGstNo = signal('');
  readonly commentImages = signal<CommentImages>({});
  readonly documents = signal<readonly string[]>([]);
  readonly coupon = signal<(AppliedCoupon & { code: string }) | undefined>(undefined);

  /** With the ordinary delivery in front. */
  readonly deliveryOptions = computed((): WithId<CustomDeliveryOption>[] => {
    const address = this.address();
    const offered = this.customOptions().filter(option => address && isOptionAvailable(address, option));
    return [{ ...this.deliverySettings(), id: standard }, ...offered];
  });
  readonly chosenOption = computed(() =>
    this.deliveryOptions().find(({ id }) => id === this.deliveryOption()),
  );

  readonly isDeliverable = computed(() => this.quote()?.delivery.status !== 'not_deliverable');
  /** Reckoned anew with every price, since days go by while a phone lies on the table. */
  readonly delivery = computed(() =>
    getDeliveryMethods(this.chosenOption() ?? {}, {
      estimatedTime: this.quote()?.delivery.estimatedDeliveryTime,
      storeAddress: this.store().storeAddress,
      now: new Date(),
      timeZone: this.timeZone,
    }),
  );
  /** There is nothing to bring when somebody buys a membership and nothing else. */
  readonly isOnlyMembership = computed(
    () => this.lines().length === 1 && this.lines()[0]!.orderType === 'membership',
  );
  readonly way = computed(() => {
    if (this.isOnlyMembership()) return undefined;
    const { ways } = this.delivery();
    return ways.find(way => way === this.chosenWay()) ?? ways[0];
  });
  /** What was chosen, for as long as the shop offers it. */
  readonly schedule = computed((): DeliveryTime => {
    const { dates, slots } = this.delivery();
    const chosen = this.chosenTime();
    const day = dates.days.find(offered => offered.getTime() === chosen.day?.getTime());
    if (!day || this.way() !== 'delivery') return {};
    const isOpen = (slot: TimeSlot) => isSlotOpen(slot, day, dates, this.managedSlots(), this.timeZone);
    return { day, slot: slots.find(slot => chosen.slot && isSameSlot(slot, chosen.slot) && isOpen(slot)) };
  });

  readonly amounts = computed(() => {
    const [quote, payment, user] = [this.quote(), this.payment(), this.user()];
    if (!quote || !payment || !user || !this.deliverySettings() || !this.offers()) return undefined;
    return amountsToPay({
      quote,
      isTaxed: isTaxed({ payment }),
      coupon: this.coupon()?.details,
      pickupCharges: this.way() === 'pickup' ? this.delivery().pickupCharges : undefined,
      membership: activeMembership(user, new Date()),
    });
  });

  private readonly present = computed(() =>
    bestFreeProductOffer(this.offers() ?? [], this.amounts()?.worth ?? 0),
  );
  /** How much more it takes to the smallest present; 0 when there is one. Undefined: the shop gives none. */
  readonly missingForPresent = computed(() => {
    const offers = this.offers() ?? [];
    const amounts = this.amounts();
    if (!offers.length || !amounts) return undefined;
    return Math.max(0, Math.min(...offers.map(({ orderAmount }) => orderAmount)) - amounts.worth);
  });

  /** As the shop prices them, with the shopper's notes. Without prices they are those of the cart. */
  readonly products = computed((): readonly OrderLine[] => {
    const priced = this.amounts()?.products ?? [];
    const present = this.present();
    const lines = priced.map((line, place) => ({
      ...line,
      commentMsg: this.lines()[place]?.commentMsg ?? line.commentMsg,
    }));
    return present ? [...lines, freeLine(present)] : lines;
  });

  /** Subscriptions have days of their own. */
  readonly canChooseDelivery = computed(
    () => this.way() !== undefined && this.lines().some(({ orderType }) => orderType !== 'subscription'),
  );

  /** Undefined until all is known that it takes. */
  readonly order = computed((): CheckoutFields | undefined => {
    const [quote, amounts, way, delivery] = [this.quote(), this.amounts(), this.way(), this.delivery()];
    const [address, present, store] = [this.address(), this.present(), this.store()];
    if (!quote || !amounts || !address) return undefined;
    const isPromised = way === 'estimated' || way === 'default_delivery';
    return {
      productsPrice: amounts.productsPrice,
      totalMrp: quote.totalMrp,
      discountOnMrp: quote.discountOnMrp,
      couponId: this.coupon()?.data.couponId ?? '',
      couponName: this.coupon()?.code ?? '',
      couponDiscount: amounts.couponDiscount,
      membershipDiscount: amounts.membershipDiscount,
      delivery: amounts.delivery,
      deliveryGstObj: amounts.deliveryGstObj,
      defaultGst: amounts.defaultGst,
      extraChargeOnOrder: { name: store.extraCharge?.chargeName ?? '', charge: quote.extraCharge },
      totalAmountToPaid: amounts.totalAmountToPaid,
      freeProductsAdded: present ? [present.id] : [],
      billingAddress: this.billingAddress() ?? address,
      customerGstNo: this.accountType() === 'business' ? this.customerGstNo().trim() : '',
      autoConfirmOrder: this.payment()?.autoConfirmOrder ?? false,
      scheduledDate: this.schedule().day ?? '',
      scheduledTime: this.schedule().slot ?? '',
      storePickupObj:
        way === 'pickup' ? { storeAddress: { ...store.storeAddress }, charges: delivery.pickupCharges } : {},
      instantDelivery:
        way === 'instant' ? { selected: true, time: delivery.instantTime } : { selected: false },
      estimatedDeliveryTime:
        isPromised && delivery.expectedOn ? formatLongDate(delivery.expectedOn, this.timeZone) : '',
      uploadedDoc: {
        name: store.allowImageUpload?.isActive ? store.allowImageUpload.name : '',
        uploads: this.documents().map(url => ({ url })),
      },
      metaData: { source: this.app.isAndroid ? 'android' : 'ios', inventoryManaged: true },
    };
  });

  /** Nothing of what was answered for another address, or yesterday, may be ordered by. */
  forgetAnswers(): void {
    this.user.set(undefined);
    this.payment.set(undefined);
    this.deliverySettings.set(undefined);
    this.quote.set(undefined);
  }

  writeComment(place: number, commentMsg: string): void {
    this.lines.update(lines => lines.map((line, at) => (at === place ? { ...line, commentMsg } : line)));
  }
}
