import type { DocumentReader } from '../cloud/document-reader.ts';
import { isIndian } from '../config/country.ts';
import type { EnvironmentConfig } from '../config/environment.ts';
import { readSettings } from '../settings/read-settings.ts';
import { isFeatureOn } from '../settings/shop-offer.ts';
import { usesPincodes } from './delivers-to.ts';

/**
 * Whether an address needs a pincode. In India everybody knows theirs. Elsewhere many people do not, so it is optional unless
 * the shop's deliveries or regions depend on it.
 */
export async function needsPincode(
  documents: Pick<DocumentReader, 'read'>,
  environment: Pick<EnvironmentConfig, 'currencyCode' | 'multiRegion'>,
): Promise<boolean> {
  return (
    isIndian(environment.currencyCode) ||
    (await isFeatureOn('multiRegion', documents, environment)) ||
    usesPincodes(await readSettings(documents, 'features/delivery'))
  );
}
