import type { Type } from '@angular/core';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { AuthService } from '#app/services/auth/auth.service';
import { BrandsService } from '#app/services/brands/brands.service';
import { ChatService } from '#app/services/chat/chat.service';
import { CouponCodesService } from '#app/services/coupon-codes/coupon-codes.service';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { FeedbackService } from '#app/services/feedback/feedback.service';
import { FiltersService } from '#app/services/filters/filters.service';
import { LanguageService } from '#app/services/language/language.service';
import { MediaService } from '#app/services/media/media.service';
import { MembershipService } from '#app/services/membership/membership.service';
import { MultiRegionService } from '#app/services/multi-region/multi-region.service';
import { OfferService } from '#app/services/offer/offer.service';
import { OrderService } from '#app/services/order/order.service';
import { PriceRequestService } from '#app/services/price-request/price-request.service';
import { ProductOptionsService } from '#app/services/product-options/product-options.service';
import { ProductService } from '#app/services/product/product.service';
import { ProductSubscriptionsService } from '#app/services/product-subscriptions/product-subscriptions.service';
import { PromoPopupService } from '#app/services/promo-popup/promo-popup.service';
import { RatingService } from '#app/services/rating/rating.service';
import { ReferralService } from '#app/services/referral/referral.service';
import { SearchEngineService } from '#app/services/search-engine/search-engine.service';
import { ServicesFeatureService } from '#app/services/services-feature/services-feature.service';
import { UserAccess } from '#app/services/user/user-access';
import { UserService } from '#app/services/user/user.service';
import { VersionCompareService } from '#app/services/version-compare/version-compare.service';
import { WalletService } from '#app/services/wallet/wallet.service';
import { WishlistService } from '#app/services/wishlist/wishlist.service';
import { OnDemandServices } from './on-demand.ts';

/** A service that handles bus requests once `initializeSubscriptions` has been called. */
export interface BusService {
  initializeSubscriptions(): void;
}

/** Start with the app, in this order. Services that only staff screens use are listed in `staff.ts` instead. */
export const services: readonly Type<BusService>[] = [
  AuthService,
  BrandsService,
  ProductService,
  MediaService,
  ChatService,
  UserService,
  UserAccess,
  SearchEngineService,
  VersionCompareService,
  DeliveryService,
  AdminSettingsService,
  OrderService,
  CouponCodesService,
  DeliverySettingsService,
  ProductOptionsService,
  PriceRequestService,
  WalletService,
  OfferService,
  FeedbackService,
  WishlistService,
  ServicesFeatureService,
  FiltersService,
  LanguageService,
  ProductSubscriptionsService,
  ReferralService,
  PromoPopupService,
  RatingService,
  MultiRegionService,
  MembershipService,
  OnDemandServices,
];
