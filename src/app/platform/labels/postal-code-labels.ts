import { isIndian } from '#domain/config/country';
import { shopCurrency } from '#domain/pricing/round-money';
import type { AnyLabelKey } from './label-keys.ts';

/** Each text about a pincode, with the one for other countries, where nobody calls a postal code that. */
const labelsOutsideIndia: Readonly<Record<string, string | undefined>> = {
  'ADD_REGION.region_pincodes': 'ADD_REGION.region_area_codes',
  'ALL_REGIONS.unserved_pincodes': 'ALL_REGIONS.unserved_area_codes',
  'DELIVERY_SETTINGS.add_pincode': 'DELIVERY_SETTINGS.add_area_code',
  'DELIVERY_SETTINGS.allow_all_pincodes': 'DELIVERY_SETTINGS.allow_all_area_codes',
  'DELIVERY_SETTINGS.pincodes': 'DELIVERY_SETTINGS.area_codes',
  'DELIVERY_SETTINGS.please_fill_all_the_data_msg': 'DELIVERY_SETTINGS.fill_all_area_codes',
  'HOME.please_enter_pincode': 'NEW_ADDRESS.please_enter_area_code',
  'NEW_ADDRESS.pincode': 'NEW_ADDRESS.state_area_code',
  'NEW_ADDRESS.please_enter_pincode': 'NEW_ADDRESS.please_enter_area_code',
  'ORDER_SUMMARY.min_amount_for_placing_order_on_pincode':
    'ORDER_SUMMARY.min_amount_for_placing_order_on_area_code',
  'PICK_AND_DROP_MAP.pincode': 'NEW_ADDRESS.state_area_code',
  'REGION_MODAL.delivery_not_available': 'REGION_MODAL.no_delivery_to_area_code',
  'REGION_MODAL.enter_pincode': 'NEW_ADDRESS.please_enter_area_code',
  'REGION_MODAL.pincode': 'NEW_ADDRESS.state_area_code',
  'REGION_MODAL.select_region_pincode': 'REGION_MODAL.select_region_area_code',
  'RESALE_ORDER.pincode': 'NEW_ADDRESS.state_area_code',
} satisfies Partial<Record<AnyLabelKey, AnyLabelKey>>;

/** Returns the label that calls a postal code what the shop's country calls it. Other labels stay as they are. */
export const findLocalLabel = (key: string): string =>
  isIndian(shopCurrency()) ? key : (labelsOutsideIndia[key] ?? key);
