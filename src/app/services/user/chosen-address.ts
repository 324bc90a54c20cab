import type { Address } from '#domain/user/address';

const KEY = 'chosenAddressId';

/**
 * Remembers the delivery address that the customer has picked for the checkout. It stays picked when the page is reloaded, as
 * phones do with a page in the background. The next order, and the next start of the app, begin with the default address again.
 */
export const rememberChosenAddress = ({ id = '' }: Address): void => sessionStorage.setItem(KEY, id);

export const forgetChosenAddress = (): void => sessionStorage.removeItem(KEY);

export const isChosenAddress = (address: Address | null | undefined): boolean =>
  !!address?.id && address.id === sessionStorage.getItem(KEY);
