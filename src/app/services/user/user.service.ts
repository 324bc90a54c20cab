import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order, OrderStatus } from '#domain/order/order';
import type { User } from '#domain/user/user';
import { NewUsers } from './new-users.ts';
import { OrderActions } from './order-actions.ts';
import { OrderLists } from './order-lists.ts';
import { CurrentUser } from './current-user.ts';
import { UserAddresses } from './user-addresses.ts';
import { UserProfile } from './user-profile.ts';

/** Users, their addresses and orders. A facade: the bus handlers are in the other files of this folder. */
@Service()
export class UserService {
  private readonly currentUser = inject(CurrentUser);
  private readonly profile = inject(UserProfile);
  private readonly orders = inject(OrderLists);
  private readonly orderActions = inject(OrderActions);
  private readonly handlers = [
    inject(NewUsers),
    this.profile,
    inject(UserAddresses),
    this.orders,
    this.orderActions,
  ];

  initializeSubscriptions(): void {
    for (const handler of this.handlers) handler.initializeSubscriptions();
  }

  getUserId = () => this.currentUser.uid;
  getUserName = () => this.currentUser.name;
  getUserEmail = () => this.currentUser.email;
  getPhoneNo = () => this.currentUser.phoneNo;

  addPhoneNo(phoneNo: string): void {
    this.currentUser.phoneNo = phoneNo;
  }

  /** Returns undefined if the user has no document. `uid` defaults to the signed-in user. */
  getUserDetails(uid?: string): Promise<WithId<User> | undefined> {
    return this.profile.getUserDetails(uid);
  }

  /** Returns the orders that have not been dispatched yet. */
  getProductsNeedToDeliverForAdmin(): Promise<WithId<Order>[]> {
    return this.orders.getProductsNeedToDeliverForAdmin();
  }

  /** Finds an order by its number, or orders in these statuses by the start of the customer's name or phone number. */
  findOrders(text: string, statuses: readonly OrderStatus[]): Promise<WithId<Order>[]> {
    return this.orders.findOrders(text, statuses);
  }

  /** Cancels the signed-in customer's order. Returns false if it is no longer in status `from`, undefined on failure. */
  cancelOrderByUser(orderId: number, reason: string, from?: OrderStatus): Promise<boolean | undefined> {
    return this.orderActions.cancelOrderByUser(orderId, reason, from);
  }

  /** Returns whether the write succeeded. */
  deleteProfilePic(): Promise<boolean> {
    return this.profile.deleteProfilePic();
  }
}
