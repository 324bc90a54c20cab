import type { AdminSettingsTopics } from '../services/admin-settings/admin-settings.topics.ts';
import type { AuthTopics } from '../services/auth/auth.topics.ts';
import type { BestSellersTopics } from '../services/best-sellers/best-sellers.topics.ts';
import type { BrandsTopics } from '../services/brands/brands.topics.ts';
import type { ChatTopics } from '../services/chat/chat.topics.ts';
import type { CouponCodesTopics } from '../services/coupon-codes/coupon-codes.topics.ts';
import type { DeliverySettingsTopics } from '../services/delivery-settings/delivery-settings.topics.ts';
import type { FiltersTopics } from '../services/filters/filters.topics.ts';
import type { LanguageTopics } from '../services/language/language.topics.ts';
import type { MultiRegionTopics } from '../services/multi-region/multi-region.topics.ts';
import type { OrderTopics } from '../services/order/order.topics.ts';
import type { PriceRequestTopics } from '../services/price-request/price-request.topics.ts';
import type { ProductOptionsTopics } from '../services/product-options/product-options.topics.ts';
import type { ProductSubscriptionsTopics } from '../services/product-subscriptions/product-subscriptions.topics.ts';
import type { ProductTopics } from '../services/product/product.topics.ts';
import type { PromoPopupTopics } from '../services/promo-popup/promo-popup.topics.ts';
import type { RatingTopics } from '../services/rating/rating.topics.ts';
import type { SearchEngineTopics } from '../services/search-engine/search-engine.topics.ts';
import type { UserTopics } from '../services/user/user.topics.ts';
import type { VariantsTopics } from '../services/variants/variants.topics.ts';
import type { VendorTopics } from '../services/vendor/vendor.topics.ts';
import type { VersionCompareTopics } from '../services/version-compare/version-compare.topics.ts';
import type { WishlistTopics } from '../services/wishlist/wishlist.topics.ts';

/** Every topic of the app; each service keeps its own list. */
export interface Topics
  extends
    FailureTopics,
    AdminSettingsTopics,
    AuthTopics,
    BestSellersTopics,
    BrandsTopics,
    ChatTopics,
    CouponCodesTopics,
    DeliverySettingsTopics,
    FiltersTopics,
    LanguageTopics,
    MultiRegionTopics,
    OrderTopics,
    PriceRequestTopics,
    ProductOptionsTopics,
    ProductSubscriptionsTopics,
    ProductTopics,
    PromoPopupTopics,
    RatingTopics,
    SearchEngineTopics,
    UserTopics,
    VariantsTopics,
    VendorTopics,
    VersionCompareTopics,
    WishlistTopics {}

interface FailureTopics {
  /**
   * This request gets no answer any more; the reason is in the log. Whoever waits for one answer asks
   * `bus.onFailure('user:saveNewAddress', () => this.isSaving.set(false))`.
   */
  requestFailed: [request: Exclude<keyof Topics, 'requestFailed'>];
}
