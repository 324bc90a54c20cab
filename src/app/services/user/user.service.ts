import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { User } from '#domain/user/user';
import { NewUsers } from './new-users.ts';
import { OrderLists } from './order-lists.ts';
import { CurrentUser } from './current-user.ts';
import { UserAddresses } from './user-addresses.ts';
import { UserProfile } from './user-profile.ts';

/** Everything about the shop's people. Each subject answers its own requests, in a file beside this one. */
@Service()
export class UserService {
  private readonly person = inject(CurrentUser);
  private readonly profile = inject(UserProfile);
  private readonly orders = inject(OrderLists);
  private readonly subjects = [inject(NewUsers), this.profile, inject(UserAddresses), this.orders];

  initializeSubscriptions(): void {
    for (const subject of this.subjects) subject.initializeSubscriptions();
  }

  getUserId = () => this.person.uid;
  getUserName = () => this.person.name;
  getUserEmail = () => this.person.email;
  getPhoneNo = () => this.person.phoneNo;

  addPhoneNo(phoneNo: string): void {
    this.person.phoneNo = phoneNo;
  }

  /** Undefined when there is no record. Without a uid: of the person who is signed in. */
  getUserDetails(uid?: string): Promise<WithId<User> | undefined> {
    return this.profile.getUserDetails(uid);
  }

  /** The orders with goods that have yet to leave the shop. */
  getProductsNeedToDeliverForAdmin(): Promise<WithId<Order>[]> {
    return this.orders.getProductsNeedToDeliverForAdmin();
  }

  /** False when it failed. */
  deleteProfilePic(): Promise<boolean> {
    return this.profile.deleteProfilePic();
  }
}
