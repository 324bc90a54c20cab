import { Service } from '@angular/core';
import type { Role } from '#domain/user/role';

const nobody = { uid: '', name: '', phoneNo: '', email: '', role: '' as const };

/** Who uses the app just now, at hand without waiting. All texts are empty for a guest. */
@Service()
export class CurrentUser {
  uid = nobody.uid;
  name = nobody.name;
  /** With the country code. Known from the moment that a code was sent to it. */
  phoneNo = nobody.phoneNo;
  email = nobody.email;
  /** Known from the moment that "auth:roleOnAuthState" tells it. */
  role: Role | '' = nobody.role;

  forget(): void {
    Object.assign(this, nobody);
  }
}
