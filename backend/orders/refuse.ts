import { Refused } from '#domain/cloud/refused';
import type { OrderRefusal } from '#domain/order/order-refusal';

export function refuse(why: OrderRefusal): never {
  throw new Refused('invalid', why);
}
