import { isPlainObject } from '../cloud/canonical-json.ts';
import type { RecordAt } from '../cloud/document-types.ts';
import type { WithId } from '../cloud/values.ts';
import { builtInEnvironment, type EnvironmentConfig } from '../config/environment.ts';
import type { CouponSettings } from '../coupon/coupon.ts';
import type { CustomDeliveryOption, DeliverySettings } from '../delivery/delivery-settings.ts';
import type { MembershipSettings } from '../membership/membership-settings.ts';
import type { PickDropSettings } from '../pick-drop/pick-drop-price.ts';
import type {} from '../records.ts'; // adds the records to RecordAt
import type { MultiRegionSettings } from '../region/region.ts';
import type { StateCode } from '../region/state-code.ts';
import type { SubscriptionSettings } from '../subscription/subscription-settings.ts';
import type { MultiVendorSettings } from '../vendor/vendor.ts';
import type { ReferralSettings } from '../wallet/referral-settings.ts';
import { MAX_WALLET_BALANCE, type WalletSettings } from '../wallet/wallet-settings.ts';
import type { ContactSettings } from './contact-settings.ts';
import type { FeatureSwitch } from './feature-switch.ts';
import type { PaymentInfo } from './payment-settings.ts';
import type { AppSettings, InvoiceSettings, StorePolicies } from './shop-documents.ts';
import type { StoreSettings } from './store-settings.ts';

type Complete<T, Defaults> = T & {
  [Name in keyof T & keyof Defaults]-?: Exclude<T[Name], undefined>;
};

type MandatoryFields<T> = { [Name in keyof T as undefined extends T[Name] ? never : Name]: T[Name] };

/**
 * Reads a stored value as one of the same type as its default. An import can have '' for a cleared number, and amounts as texts. A
 * value that cannot be read counts as never saved, like null.
 */
function readLike(builtIn: unknown, stored: unknown): unknown {
  if (stored === undefined || stored === null) return builtIn;
  if (isPlainObject(builtIn)) return isPlainObject(stored) ? completeObject(stored, builtIn) : builtIn;
  if (Array.isArray(builtIn)) return Array.isArray(stored) ? stored : builtIn;
  if (typeof stored === typeof builtIn) return stored;
  if (typeof builtIn === 'string') return typeof stored === 'number' ? String(stored) : builtIn;
  if (typeof builtIn === 'boolean') return stored === 'true' || (stored !== 'false' && builtIn);
  const number = typeof stored === 'string' && stored.trim() ? Number(stored) : stored;
  return typeof number === 'number' && Number.isFinite(number) ? number : builtIn;
}

/** Fields without a default are kept as they are, except those that are null. */
function completeObject(stored: object, defaults: object): object {
  const kept = Object.entries(stored).filter(
    ([name, value]) => value !== undefined && value !== null && !Object.hasOwn(defaults, name),
  );
  const read = Object.entries(defaults).map(([name, builtIn]) => [
    name,
    readLike(builtIn, (stored as Record<string, unknown>)[name]),
  ]);
  return Object.fromEntries([...kept, ...read]) as object;
}

/**
 * Adds the default of each field that was never saved, also in nested objects. Null counts as never saved. A field without a
 * default has to be optional.
 */
const complete = <
  T extends object,
  Defaults extends MandatoryFields<T> & { [Name in keyof Defaults]: Name extends keyof T ? T[Name] : never },
>(
  stored: T | undefined,
  defaults: Defaults,
) => completeObject(stored ?? {}, defaults) as Complete<T, Defaults>;

const hasSavedFields = (stored: object) =>
  Object.values(stored).some(value => value !== undefined && value !== null);

/** Reads a switch that is on until any field of its document is saved. */
const readOnByDefault = (stored: object, value: boolean | undefined): boolean =>
  readLike(!hasSavedFields(stored), value) as boolean;

const isOnByDefault = (stored: FeatureSwitch = {}) => ({
  isActive: readOnByDefault(stored, stored.isActive),
});

const noDeliveries = { min: 0, max: 0 };

/** Standard delivery and each custom option have the same settings. */
const completeDelivery = (stored?: CustomDeliveryOption) =>
  complete(stored, {
    defaultDeliveryAmt: '',
    freeDeliveryAmt: '',
    isStorePickup: false,
    storePickupCharges: '',
    isKmBasedDelivery: false,
    chargesPerKm: '',
    maxDeliveryOfKm: '',
    deliveryByWeight: { active: false, cost: 0, baseWeight: 0, baseCost: 0 },
    isDeliverySchedule: false,
    isDeliveryScheduleMandatory: false,
    deliveryDays: [],
    timeSchedules: [],
    maxDaysOfDelivery: 14,
    minHrs: null,
    allowSameDayDelivery: false,
    lastDeliveryTime: '',
    isAllowAllPincodes: !stored?.deliveryPincodes?.length,
    deliveryPincodes: [],
  });

/** What each settings document means: the saved values, and the defaults of the others. */
const effectiveSettings = {
  'features/banners': isOnByDefault,
  'features/bestsellers': isOnByDefault,
  'features/coupons': (stored: CouponSettings = {}) => ({
    showAllCoupons: readOnByDefault(stored, stored.showAllCoupons),
  }),
  'features/delivery': (stored?: Partial<DeliverySettings>): DeliverySettings => completeDelivery(stored),
  'features/delivery/custom/{name}': completeDelivery,
  'features/filters': (stored?: FeatureSwitch) => complete(stored, { active: false }),
  'features/membership': (stored?: MembershipSettings) =>
    complete(stored, {
      active: false,
      name: '',
      discount: 0,
      isDeliveryFree: false,
      plans: [],
    }),
  'features/multiRegion': (stored?: MultiRegionSettings) =>
    complete(stored, { active: false, regionType: 'pincodes' }),
  'features/multiVendor': (stored?: MultiVendorSettings) =>
    complete(stored, { active: false, showVendorInfo: false, vendorKmBased: false, vendorKmDistance: 0 }),
  'features/pickDrop': (stored?: PickDropSettings) =>
    complete(stored, { active: false, costPerKm: 0, gst: 0 }),
  'features/services': (stored?: FeatureSwitch) => complete(stored, { isActive: false }),
  'payment/info': (stored?: PaymentInfo) =>
    complete(stored, {
      autoConfirmOrder: false,
      gstNo: '',
      panNo: '',
      defaultGst: '',
      minOrderAmount: '',
      maxOrderAmount: '',
      isPackagingCharges: false,
      packaging: { label: '', price: 0 },
      isGstApplicable: true,
      isCod: true,
      upiManual: { active: false, upiId: '', qrCode: '' },
      generateInvoice: true,
      codPercentage: 100,
    }),
  'settings/app': (stored?: AppSettings) =>
    complete(stored, {
      appStoreUrl: '',
      playstoreUrl: '',
      appPackageName: '',
      appVersion: '',
      forceUpdate: false,
    }),
  'settings/contactUs': (stored?: ContactSettings) => complete(stored, { address: [], faq: [] }),
  'settings/environment': (stored?: Partial<EnvironmentConfig>): EnvironmentConfig =>
    complete(stored as EnvironmentConfig | undefined, {
      ...builtInEnvironment,
      // Either a number or a list.
      phoneLength: stored?.phoneLength ?? builtInEnvironment.phoneLength,
    }),
  'settings/freeProductsLimit': (stored?: { active?: boolean }) => complete(stored, { active: false }),
  'settings/invoice': (stored?: InvoiceSettings) => complete(stored, { signature: '', shopLogo: '' }),
  'settings/policies': (stored?: StorePolicies) => complete(stored, { terms: '', privacy: '' }),
  'settings/referral': (stored?: ReferralSettings) =>
    complete(stored, {
      active: false,
      referrerCashback: 0,
      friendCashback: 0,
      cashbackCount: 1,
      referrerCashbackType: 'flat',
    }),
  'settings/states': (stored?: { codes?: StateCode[] }) => complete(stored, { codes: [] }),
  'settings/store': (stored?: StoreSettings) =>
    complete(stored, {
      storeName: '',
      storePhone: '',
      welcomeMsg: '',
      allowComment: false,
      commentMsg: '',
      shopInactive: false,
      inactiveMsg: '',
    }),
  'settings/subscription': (stored?: SubscriptionSettings) =>
    complete(stored, {
      isActive: false,
      isCashAllowed: false,
      dailyDeliveries: noDeliveries,
      weeklyDeliveries: noDeliveries,
      monthlyDeliveries: noDeliveries,
    }),
  /** An emptied limit is stored as 0, which means its default. */
  'settings/wallet': (stored?: Partial<WalletSettings>): WalletSettings => {
    const limits = { maxUserWalletAmnt: 0, minOrderAmnt: 0, maxWalletAmntPerOrder: 0, newUserWalletAmnt: 0 };
    const saved = complete(stored as WalletSettings | undefined, { active: true, ...limits });
    return {
      ...saved,
      maxUserWalletAmnt: saved.maxUserWalletAmnt || MAX_WALLET_BALANCE,
      maxWalletAmntPerOrder: saved.maxWalletAmntPerOrder || 1000,
    };
  },
} satisfies { [Path in string]: (stored?: never) => object };

export type SettingsPath = keyof typeof effectiveSettings;

/** The effective values of a settings document. */
export type Settings<Path extends SettingsPath> = ReturnType<(typeof effectiveSettings)[Path]>;

/** Returns the effective values of a settings document that was read in another way, such as by a live query. */
export function withDefaults<Path extends SettingsPath>(
  path: Path,
  stored?: Partial<RecordAt<Path>> & { id?: string },
): Settings<Path> {
  const { id: _, ...fields } = stored ?? {};
  const toEffective = effectiveSettings[path] as (stored: object) => Settings<Path>;
  return toEffective(fields);
}

interface SettingsReader {
  read<Path extends string>(path: Path): Promise<WithId<RecordAt<Path>> | undefined>;
}

/**
 * Reads the effective values of a settings document. Use this instead of reading the document, so that every screen and
 * every function agrees on what a setting means that nobody has saved.
 */
export const readSettings = async <Path extends SettingsPath>(
  documents: SettingsReader,
  path: Path,
): Promise<Settings<Path>> => withDefaults(path, (await documents.read(path)) as Partial<RecordAt<Path>>);

/** Reads the settings of a custom delivery option, or those of the standard delivery if none is given. */
export const readDeliverySettings = async (
  documents: SettingsReader,
  option?: string,
): Promise<DeliverySettings> =>
  option
    ? withDefaults(
        'features/delivery/custom/{name}',
        // An option that does not exist serves no pincode.
        (await documents.read(`features/delivery/custom/${option}`)) ?? { isAllowAllPincodes: false },
      )
    : readSettings(documents, 'features/delivery');
