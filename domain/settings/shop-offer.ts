import type { DocumentReader } from '../cloud/document-reader.ts';
import type { EnvironmentConfig } from '../config/environment.ts';
import type { Product } from '../product/product.ts';
import type { FeatureSwitch } from './feature-switch.ts';
import { readSettings, type SettingsPath } from './read-settings.ts';
import type { StoreSettings } from './store-settings.ts';

/*
 * What the shop offers now. Screens and server functions ask here, and in `delivery/delivery-days.ts` and
 * `payment/cash-on-delivery.ts`, so that all of them follow the settings in the same way.
 */

/** Whether customers can order, subscribe, book and send parcels. Requests for quotation are always possible. */
export const acceptsOrders = (store: Pick<StoreSettings, 'shopInactive'> | undefined): boolean =>
  !store?.shopInactive;

/**
 * Whether staff can set up something that a flag of the environment turns on. What is in use goes on when the flag is switched
 * off, so it also stays on the screen where staff end it.
 */
export const isOfferedToStaff = (flag: boolean, isInUse: boolean | undefined): boolean => flag || !!isInUse;

/**
 * How a product is ordered, if not for its price. A quotation product has no price of its own only while the shop takes requests
 * for quotation. Otherwise customers see its price, and pay it.
 */
export const findOrderType = (
  { productType }: Pick<Product, 'productType'>,
  { RFQFeature }: Pick<EnvironmentConfig, 'RFQFeature'>,
): Product['productType'] => (productType === 'quotation' && !RFQFeature ? undefined : productType);

/** The product as the shop sells it now. One that is no longer sold by quotation needs a price to be orderable. */
export const withOrderType = <P extends Pick<Product, 'productType'>>(
  product: P,
  shop: Pick<EnvironmentConfig, 'RFQFeature'>,
): P => ({ ...product, productType: findOrderType(product, shop) });

interface Feature {
  /** The document with the switch that staff use. */
  path: SettingsPath;
  /** The key of the environment that the feature also needs. */
  flag?: 'membership' | 'multiRegion' | 'multiVendor' | 'pickDrop' | 'subscriptionFeature';
}

const features = {
  membership: { path: 'features/membership', flag: 'membership' },
  multiRegion: { path: 'features/multiRegion', flag: 'multiRegion' },
  multiVendor: { path: 'features/multiVendor', flag: 'multiVendor' },
  pickDrop: { path: 'features/pickDrop', flag: 'pickDrop' },
  services: { path: 'features/services' },
  subscriptions: { path: 'settings/subscription', flag: 'subscriptionFeature' },
} as const satisfies Record<string, Feature>;

export type ShopFeature = keyof typeof features;

/**
 * Whether a feature is on. The shop's switch is off until somebody turns it on. Pass the environment if it is known, to
 * save reading it.
 */
export async function isFeatureOn(
  name: ShopFeature,
  documents: Pick<DocumentReader, 'read'>,
  environment?: Partial<EnvironmentConfig>,
): Promise<boolean> {
  const { path, flag }: Feature = features[name];
  if (flag && !(environment ?? (await readSettings(documents, 'settings/environment')))[flag]) return false;
  const { active, isActive } = (await readSettings(documents, path)) as FeatureSwitch;
  return active ?? isActive ?? false;
}
