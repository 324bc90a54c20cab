import { Service } from '@angular/core';
import type { Role } from '#domain/user/role';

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

  clear(): void {
    Object.assign(this, GUEST);
  }
}
