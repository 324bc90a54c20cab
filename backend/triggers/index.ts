import { findOption, findProduct } from '../search/keep-entries.ts';
import { noticeNewStock } from './back-in-stock.ts';
import { leavePhones, shutAccount } from './blocks.ts';
import { countPeople, countProducts } from './counts.ts';
import { showCoupon, showCoupons } from './coupons.ts';
import { moveDeviceTokens } from './device-tokens.ts';
import { openConversation, welcomeShopper } from './new-people.ts';
import { followOrder, takeOrder } from './orders.ts';
import { renewAddedCopies, renewCopies } from './product-copies.ts';
import { closeOptions, linkProduct, summarizeOption } from './products.ts';
import { nameSeller, renameSeller } from './sellers.ts';
import type { Trigger } from './trigger.ts';

/** Everything that follows a write, in this order. */
export const triggers: readonly Trigger[] = [
  countPeople,
  openConversation,
  welcomeShopper,
  moveDeviceTokens,
  shutAccount,
  leavePhones,
  showCoupons,
  showCoupon,
  takeOrder,
  followOrder,
  findProduct,
  findOption,
  countProducts,
  renameSeller,
  summarizeOption,
  renewCopies,
  ...renewAddedCopies,
  ...noticeNewStock,
  closeOptions,
  // After all others that follow a product: they change it once more.
  linkProduct,
  nameSeller,
];
