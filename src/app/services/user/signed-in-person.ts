import { Service } from '@angular/core';

const nobody = { uid: '', name: '', phoneNo: '', email: '' };

/** Who uses the app just now, at hand without waiting. All texts are empty for a guest. */
@Service()
export class SignedInPerson {
  uid = nobody.uid;
  name = nobody.name;
  /** With the country code. Known from the moment that a code was sent to it. */
  phoneNo = nobody.phoneNo;
  email = nobody.email;

  forget(): void {
    Object.assign(this, nobody);
  }
}
