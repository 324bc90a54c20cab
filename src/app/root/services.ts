import type { Type } from '@angular/core';
import { AdminSettingsService } from '../services/admin-settings/admin-settings.service.ts';
import { AuthService } from '../services/auth/auth.service.ts';
import { BrandsService } from '../services/brands/brands.service.ts';
import { CouponCodesService } from '../services/coupon-codes/coupon-codes.service.ts';
import { DeliverySettingsService } from '../services/delivery-settings/delivery-settings.service.ts';
import { FiltersService } from '../services/filters/filters.service.ts';
import { LanguageService } from '../services/language/language.service.ts';
import { MultiRegionService } from '../services/multi-region/multi-region.service.ts';
import { OrderService } from '../services/order/order.service.ts';
import { PriceRequestService } from '../services/price-request/price-request.service.ts';
import { ProductOptionsService } from '../services/product-options/product-options.service.ts';
import { ProductService } from '../services/product/product.service.ts';
import { PromoPopupService } from '../services/promo-popup/promo-popup.service.ts';
import { SearchEngineService } from '../services/search-engine/search-engine.service.ts';
import { UserService } from '../services/user/user.service.ts';
import { VariantsService } from '../services/variants/variants.service.ts';
import { VendorService } from '../services/vendor/vendor.service.ts';
import { WishlistService } from '../services/wishlist/wishlist.service.ts';

/** Answers requests of the bus from the moment that this was called. */
export interface AnsweringService {
  initializeSubscriptions(): void;
}

/**
 * In the order in which they begin to listen: auth, banners, best sellers, brands, product, media, chat, user,
 * search engine, version compare, delivery, admin settings, order, coupon codes, delivery settings, help, variants,
 * product options, price request, wallet, user details, offer, feedback, widgets, wishlist, services feature,
 * analytics, filters, language, product subscriptions, referral, promo popup, rating, multi region, vendor,
 * membership.
 */
export const services: readonly Type<AnsweringService>[] = [
  AuthService,
  BrandsService,
  ProductService,
  UserService,
  SearchEngineService,
  AdminSettingsService,
  OrderService,
  CouponCodesService,
  DeliverySettingsService,
  VariantsService,
  ProductOptionsService,
  PriceRequestService,
  WishlistService,
  FiltersService,
  LanguageService,
  PromoPopupService,
  MultiRegionService,
  VendorService,
];
