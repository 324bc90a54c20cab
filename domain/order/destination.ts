import { mapsDirectionsUrl } from '../places/maps-directions.ts';
import type { Address } from '../user/address.ts';
import type { Order } from './order.ts';

export const isStorePickup = ({ storePickupObj }: Pick<Order, 'storePickupObj'>): boolean =>
  storePickupObj?.charges !== undefined;

/** An address on one line: "12, Princess Street, Kochi, Kerala 682001". */
export const formatAddress = ({
  address,
  city,
  state,
  pincode,
}: Pick<Address, 'address' | 'city' | 'state' | 'pincode'>): string =>
  `${[address, city, state].filter(part => part).join(', ')} ${pincode}`.trim();

export const directionsUrl = ({ address }: Pick<Order, 'address'>): string =>
  mapsDirectionsUrl(formatAddress(address));
