import type { Address } from '#domain/user/address';

export interface UserDetailsTopics {
  'user-details:getUserAddresses': [uid: string];
  'user-details:publishUserAddresses': [addresses: Address[], uid: string];
  'user-details:getUserOrders': [uid: string];
  'user-details:publishUserOrders': [response: unknown];
}
