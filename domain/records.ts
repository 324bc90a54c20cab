import type { AnalyticsCounters } from './analytics/analytics-counters.ts';
import type { Appointment } from './appointment/appointment.ts';
import type { Brand } from './brand/brand.ts';
import type { CartItem } from './cart/cart-item.ts';
import type { Category, Subcategory } from './category/category.ts';
import type { Broadcast } from './chat/broadcast.ts';
import type { ChatMessage } from './chat/chat-message.ts';
import type { ChatThread } from './chat/chat-thread.ts';
import type { OrderMessage } from './chat/order-message.ts';
import type { EnvironmentConfig } from './config/environment.ts';
import type { Coupon, CouponSettings } from './coupon/coupon.ts';
import type { AgentPosition } from './delivery/agent-position.ts';
import type { CustomDeliveryOption, DayOfSlots, DeliverySettings } from './delivery/delivery-settings.ts';
import type { ContactRequest } from './feedback/contact-request.ts';
import type { Feedback } from './feedback/feedback.ts';
import type { Filter } from './filter/filter.ts';
import type { HelpTopic } from './help/help-topic.ts';
import type { Language } from './language/language.ts';
import type { MediaImage } from './media/media-image.ts';
import type { MembershipSettings } from './membership/membership-settings.ts';
import type { FreeProductLimit } from './order/free-product-offer.ts';
import type { Order } from './order/order.ts';
import type { PageLayout } from './page/section.ts';
import type { FormSubmission, Widget, WidgetProduct, WidgetSlide } from './page/widget.ts';
import type { PaymentAttempt } from './payment/payment-attempt.ts';
import type { PickDropOrder } from './pick-drop/pick-drop-order.ts';
import type { PickDropSettings } from './pick-drop/pick-drop-price.ts';
import type { PriceRequest } from './price-request/price-request.ts';
import type { Product } from './product/product.ts';
import type { Banner } from './promo/banner.ts';
import type { BestSeller } from './promo/best-seller.ts';
import type { Offer } from './promo/offer.ts';
import type { PromoPopup, PromoVideo } from './promo/promo-popup.ts';
import type { Rating } from './rating/rating.ts';
import type { MultiRegionSettings, Region } from './region/region.ts';
import type { StateCode } from './region/state-code.ts';
import type { Service } from './service/service.ts';
import type { ServiceRequest } from './service/service-request.ts';
import type { ContactSettings } from './settings/contact-settings.ts';
import type { FeatureSwitch } from './settings/feature-switch.ts';
import type {
  GatewaySettings,
  PaymentInfo,
  PaytmSettings,
  RazorPaySettings,
} from './settings/payment-settings.ts';
import type { AboutContent, AppSettings, InvoiceSettings, StorePolicies } from './settings/shop-documents.ts';
import type { StoreSettings } from './settings/store-settings.ts';
import type { ProductSubscription } from './subscription/product-subscription.ts';
import type { SubscriptionSettings } from './subscription/subscription-settings.ts';
import type { Address } from './user/address.ts';
import type { BlockRequest } from './user/block-request.ts';
import type { ManagerPermissions } from './user/manager-permissions.ts';
import type { User } from './user/user.ts';
import type { ColorSwatch } from './variants/color-swatch.ts';
import type { VariantTemplate, VariantType } from './variants/variant-type.ts';
import type { VendorOrder } from './vendor/vendor-order.ts';
import type { MultiVendorSettings, Vendor } from './vendor/vendor.ts';
import type { CashbackRule } from './wallet/cashback-rule.ts';
import type { ReferralSettings } from './wallet/referral-settings.ts';
import type { WalletSettings } from './wallet/wallet-settings.ts';
import type { WalletTransaction } from './wallet/wallet-transaction.ts';

/**
 * The type of every document that the app reads or writes, by its path pattern. Reads, writes, access rules and triggers
 * get their types from here. `backend/records.ts` adds the documents that only the server uses.
 */
export interface AppRecords {
  'agentPositions/{uid}': AgentPosition;
  'analytics/emails': AnalyticsCounters;
  'analytics/products': AnalyticsCounters;
  'analytics/sms': AnalyticsCounters;
  'analytics/users': AnalyticsCounters;
  'appointments/{id}': Appointment;
  'block/{uid}': BlockRequest;
  'brands/{id}': Brand;
  'broadcast/{id}': Broadcast;
  'categories/{id}': Category;
  'categories/{id}/subcategories/{subcategoryId}': Subcategory;
  'chats/{uid}': ChatThread;
  'chats/{uid}/messages/{id}': ChatMessage;
  'config/{name}': { paytmNo?: string; phonepeNo?: string; upiId?: string };
  'contactUs/{id}': ContactRequest;
  'features/banners': FeatureSwitch;
  'features/banners/images/{id}': Banner;
  'features/bestsellers': FeatureSwitch;
  'features/bestsellers/products/{id}': BestSeller;
  'features/coupons': CouponSettings;
  'features/coupons/codes/{id}': Coupon;
  'features/delivery': DeliverySettings;
  'features/delivery/custom/{name}': CustomDeliveryOption;
  'features/delivery/manageSlots/{day}': DayOfSlots;
  'features/filters': FeatureSwitch;
  'features/filters/list/{id}': Filter;
  'features/managers/managersList/{uid}': ManagerPermissions;
  'features/membership': MembershipSettings;
  'features/multiRegion': MultiRegionSettings;
  'features/multiRegion/regions/{id}': Region;
  'features/multiVendor': MultiVendorSettings;
  'features/multiVendor/vendors/{uid}': Vendor;
  'features/multiVendor/vendors/{uid}/orders/{id}': VendorOrder;
  'features/pickDrop': PickDropSettings;
  'features/pickDrop/orders/{id}': PickDropOrder;
  'features/services': FeatureSwitch;
  'feedbacks/{id}': Feedback;
  'forms/{id}': FormSubmission;
  'help/{id}': HelpTopic;
  'languages/{id}': Language;
  'media/images/categories/{id}': MediaImage;
  'media/images/chats/{id}': MediaImage;
  'media/images/productOptions/{id}': MediaImage;
  'media/images/products/{id}': MediaImage;
  'offers/{id}': Offer;
  'orders/{id}': Order;
  'orders/{id}/messages/{messageId}': OrderMessage;
  'ordersMetaData/customLabel': { labels?: readonly string[] };
  /** "pages/about" has only the fields of `AboutContent`. */
  'pages/{id}': PageLayout & AboutContent;
  'paymentAttempts/{id}': PaymentAttempt;
  'payment/cashfree': GatewaySettings;
  'payment/info': PaymentInfo;
  'payment/paypal': GatewaySettings;
  'payment/paytm': PaytmSettings;
  'payment/paytm/private/keys': { key: string };
  'payment/razorpay': RazorPaySettings;
  'payment/razorpay/private/keys': { keySecret: string };
  'payment/stripe': GatewaySettings;
  'popups/launch': PromoPopup;
  'priceRequests/{uid}': PriceRequest;
  'products/{id}': Product;
  'products/{id}/notifications/{uid}': { createdAt: Date };
  'products/{id}/options/{optionId}': Product;
  'products/{id}/options/{optionId}/notifications/{uid}': { createdAt: Date };
  'products/{id}/ratings/{uid}': Rating;
  'products/{id}/sections/productWidgets': PageLayout;
  'serviceRequests/{id}': ServiceRequest;
  'services/{id}': Service;
  'settings/app': AppSettings;
  'settings/contactUs': ContactSettings;
  'settings/environment': Partial<EnvironmentConfig>;
  'settings/freeProductsLimit': { active?: boolean };
  'settings/freeProductsLimit/limits/{id}': FreeProductLimit;
  'settings/freeProductsLimit/limits/{id}/usage/{orderDocId}': { userId: string };
  'settings/invoice': InvoiceSettings;
  'settings/policies': StorePolicies;
  'settings/referral': ReferralSettings;
  'settings/states': { codes?: StateCode[] };
  'settings/store': StoreSettings;
  'settings/subscription': SubscriptionSettings;
  'settings/wallet': WalletSettings;
  'settings/wallet/cashbacks/{id}': CashbackRule;
  'subscriptions/{id}': ProductSubscription;
  'userMetaData/{uid}': { appVersion: string; device: object };
  'users/{uid}': User;
  'users/{uid}/addresses/{id}': Address;
  'users/{uid}/analytics/access/data/app': { lastAccessAt: Date };
  'users/{uid}/analytics/products/data/{productId}': { lastAccessAt: Date; source: string };
  'users/{uid}/analytics/search/data/{id}': { value: string; searchedAt: Date; source: string };
  'users/{uid}/cart/{id}': CartItem;
  'users/{uid}/walletTransactions/{id}': WalletTransaction;
  'users/{uid}/wishlist/{id}': { productId: string };
  'variants/colors/options/{id}': ColorSwatch & { createdAt: Date };
  'variants/templates/options/{id}': VariantTemplate;
  'variants/types': { attributes?: readonly VariantType[] };
  'videos/promo': PromoVideo;
  'widgets/{id}': Widget;
  'widgets/{id}/products/{productId}': WidgetProduct;
  'widgets/{id}/slides/{slideId}': WidgetSlide;
}

declare module './cloud/document-types.ts' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface Records extends AppRecords {}
}
