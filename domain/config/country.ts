/** India has its own fields: states with tax codes, pincodes of six digits, the PAN, HSN codes and UPI. */
export const isIndian = (currencyCode: string): boolean => currencyCode === 'INR';
