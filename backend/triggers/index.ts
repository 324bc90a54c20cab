import { findOption, findProduct } from '../search/keep-entries.ts';
import { leavePhones, shutAccount } from './blocks.ts';
import { showCoupon, showCoupons } from './coupons.ts';
import { moveDeviceTokens } from './device-tokens.ts';
import { countPeople, openConversation, welcomeShopper } from './new-people.ts';
import { followOrder, takeOrder } from './orders.ts';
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
];
