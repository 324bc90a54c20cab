import type { Type } from '@angular/core';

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
export const services: readonly Type<AnsweringService>[] = [];
