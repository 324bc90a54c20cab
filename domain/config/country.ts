/** Only India has states with tax codes, and pincodes of six digits. */
export const isIndian = (currencyCode: string): boolean => currencyCode === 'INR';
