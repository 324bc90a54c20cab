import { Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Role } from '#domain/user/role';
import type { User } from '#domain/user/user';
import { serverValue } from '#app/platform/signals/server-value';

const GUEST = { uid: '', name: '', phoneNo: '', email: '', role: '' as const };

/** The signed-in user, available synchronously. All fields are empty for a guest. */
@Service()
export class CurrentUser {
  uid = GUEST.uid;
  name = GUEST.name;
  /** Includes the country code. Set as soon as an OTP has been sent. */
  phoneNo = GUEST.phoneNo;
  email = GUEST.email;
  /** Set when "auth:roleOnAuthState" is published. */
  role: Role | '' = GUEST.role;
  /** The stored record. It follows what staff and the server change while the app is open. */
  readonly record = serverValue<WithId<User>>();

  clear(): void {
    Object.assign(this, GUEST);
    this.record.set(undefined);
  }
}
