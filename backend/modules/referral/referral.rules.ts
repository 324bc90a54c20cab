import {
  MAX_CASHBACK_COUNT,
  MAX_REFERRAL_CASHBACK,
  type ReferralSettings,
} from '#domain/wallet/referral-settings';
import { isAdmin } from '#backend/engine/access/caller';
import { preserved, settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicRead, type Rules } from '#backend/engine/access/rules';
import { isAmount, isBoolean, isPercent, nullable, oneOf } from '#backend/engine/access/validators';

const isCashback = (value: unknown) => isAmount(value) && Number(value) <= MAX_REFERRAL_CASHBACK;
const isCount = (value: unknown) =>
  Number.isInteger(value) && isAmount(value) && Number(value) <= MAX_CASHBACK_COUNT;

/** settings/referral */
export const referralRules = {
  ...publicRead,
  ...settingsWriteRules<ReferralSettings>(isAdmin, {
    active: isBoolean,
    referrerCashback: isCashback,
    friendCashback: isCashback,
    cashbackCount: nullable(isCount),
    referrerCashbackType: preserved(oneOf('flat', 'percentage')),
    referrerCashbackPercent: preserved(isPercent),
  }),
} satisfies Rules<ReferralSettings>;
