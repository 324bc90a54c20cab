import type { ErrorCode } from '#domain/cloud/protocol';
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import type { CouponResult } from '#domain/order/order-quote';
import type { LatLng } from '#domain/places/geocoding';
import type { AdminSettingsTopics } from '#app/services/admin-settings/admin-settings.topics';
import type { AnalyticsTopics } from '#app/services/analytics/analytics.topics';
import type { AuthTopics } from '#app/services/auth/auth.topics';
import type { BannersTopics } from '#app/services/banners/banners.topics';
import type { BestSellersTopics } from '#app/services/best-sellers/best-sellers.topics';
import type { BrandsTopics } from '#app/services/brands/brands.topics';
import type { ChatTopics } from '#app/services/chat/chat.topics';
import type { CouponCodesTopics } from '#app/services/coupon-codes/coupon-codes.topics';
import type { DeliveryTopics } from '#app/services/delivery/delivery.topics';
import type { DeliverySettingsTopics } from '#app/services/delivery-settings/delivery-settings.topics';
import type { FeedbackTopics } from '#app/services/feedback/feedback.topics';
import type { FiltersTopics } from '#app/services/filters/filters.topics';
import type { HelpTopics } from '#app/services/help/help.topics';
import type { LanguageTopics } from '#app/services/language/language.topics';
import type { MediaTopics } from '#app/services/media/media.topics';
import type { MembershipTopics } from '#app/services/membership/membership.topics';
import type { MultiRegionTopics } from '#app/services/multi-region/multi-region.topics';
import type { OfferTopics } from '#app/services/offer/offer.topics';
import type { OrderPaymentTopics } from '#app/services/order/order-payment.topics';
import type { OrderTopics } from '#app/services/order/order.topics';
import type { PriceRequestTopics } from '#app/services/price-request/price-request.topics';
import type { ProductOptionsTopics } from '#app/services/product-options/product-options.topics';
import type { ProductSubscriptionsTopics } from '#app/services/product-subscriptions/product-subscriptions.topics';
import type { ProductTopics } from '#app/services/product/product.topics';
import type { PromoPopupTopics } from '#app/services/promo-popup/promo-popup.topics';
import type { RatingTopics } from '#app/services/rating/rating.topics';
import type { ReferralTopics } from '#app/services/referral/referral.topics';
import type { SearchEngineTopics } from '#app/services/search-engine/search-engine.topics';
import type { ServicesFeatureTopics } from '#app/services/services-feature/services-feature.topics';
import type { UserDetailsTopics } from '#app/services/user-details/user-details.topics';
import type { UserListTopics } from '#app/services/user/user-lists.topics';
import type { UserTopics } from '#app/services/user/user.topics';
import type { VariantsTopics } from '#app/services/variants/variants.topics';
import type { VendorTopics } from '#app/services/vendor/vendor.topics';
import type { VersionCompareTopics } from '#app/services/version-compare/version-compare.topics';
import type { WalletTopics } from '#app/services/wallet/wallet.topics';
import type { WishlistTopics } from '#app/services/wishlist/wishlist.topics';

/** All bus topics. Each service declares its own. */
export interface Topics
  extends
    FailureTopics,
    AdminSettingsTopics,
    AnalyticsTopics,
    AuthTopics,
    BannersTopics,
    BestSellersTopics,
    BrandsTopics,
    ChatTopics,
    CouponCodesTopics,
    DeliverySettingsTopics,
    DeliveryTopics,
    FeedbackTopics,
    FiltersTopics,
    HelpTopics,
    LanguageTopics,
    MediaTopics,
    MembershipTopics,
    MultiRegionTopics,
    OfferTopics,
    OrderPaymentTopics,
    OrderTopics,
    PriceRequestTopics,
    ProductOptionsTopics,
    ProductSubscriptionsTopics,
    ProductTopics,
    PromoPopupTopics,
    RatingTopics,
    ReferralTopics,
    SearchEngineTopics,
    ServicesFeatureTopics,
    UserDetailsTopics,
    UserListTopics,
    UserTopics,
    VariantsTopics,
    VendorTopics,
    VersionCompareTopics,
    WalletTopics,
    WishlistTopics {}

interface FailureTopics {
  /**
   * A request's handler failed, so no response will follow. The error is logged. To handle one request's failure:
   * `bus.onFailure('user:saveNewAddress', () => this.isSaving.set(false))`. `code` is an `ApiError`'s.
   */
  requestFailed: [request: Exclude<keyof Topics, 'requestFailed'>, code?: ErrorCode];
}

/** What the handlers of some requests return to `Bus.request`. */
export interface RequestResults {
  'coupon-codes:verifyCouponCode': CouponResult;
  'delivery:startDelivery': LatLng;
  'delivery-settings:getSlotsWithDate': DayOfSlots | undefined;
  /** The outcome, as a user-facing message. */
  'price-req:sendPriceRequest': string;
  /** Whether the subscription was created. Undefined if the customer left Razorpay or the bank has not decided. */
  'product-subscriptions:payWithCash': boolean | undefined;
  'product-subscriptions:payWithPaytm': boolean | undefined;
  'product-subscriptions:payWithRazorpay': boolean | undefined;
  'rating:checkProductBought': { isBought: boolean; isReviewed: boolean };
  /** The image's URL. */
  'user:addUserImage': string;
  /** Whether the money was paid or may still arrive. The user has been told. */
  'wallet:addMoneyWithPaytm': boolean;
  'wallet:addMoneyWithRazorPay': boolean;
  /** A confirmation for the user. */
  'wallet:addMoneyToSingleUserWallet': string;
  'wallet:chargeUser': string;
}
