import { inject, Service } from '@angular/core';
import { newUser } from '#domain/user/new-user';
import { defaultUserName, type SignInMode, type User } from '#domain/user/user';
import { withCountryCode } from '#domain/user/phone-number';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { DeviceRegistration } from '../auth/device-registration.ts';
import { CurrentUser } from './current-user.ts';
import { UserCache } from './user-cache.ts';

/** Creates the user document at the first sign-in, and saves the details that the user then enters. */
@Service()
export class NewUsers {
  private readonly bus = serviceBus('user-service');
  private readonly config = inject(ConfigService);
  private readonly device = inject(DeviceRegistration);
  private readonly documents = inject(Documents);
  private readonly currentUser = inject(CurrentUser);
  private readonly labels = inject(LabelService);
  private readonly store = inject(LocalStore);
  private readonly userCache = inject(UserCache);

  initializeSubscriptions(): void {
    this.bus.on('user:updateNameOfNewUser', (...details) => this.updateNameOfNewUser(...details));
  }

  checkUserAlreadyExistsOrNot(uid: string): Promise<void> {
    return this.findOrAddUser(uid, defaultUserName, '', this.currentUser.phoneNo, 'otp');
  }

  /** The provider omits any field that the user chose not to share. */
  async socialSignInUserCheck(
    uid: string,
    name: string | undefined,
    email: string | undefined,
    phoneNo: string | undefined,
    mode: SignInMode,
  ): Promise<void> {
    await this.store.set('uid', uid);
    await this.findOrAddUser(uid, name?.trim() || defaultUserName, email ?? '', phoneNo ?? '', mode);
  }

  /** A user document that the app's sign-in did not create counts as missing, and is recreated. */
  private async findOrAddUser(
    uid: string,
    name: string,
    email: string,
    phoneNo: string,
    mode: SignInMode,
  ): Promise<void> {
    const stored = await this.documents.read(`users/${uid}`);
    if (stored?.setFromUI) this.bus.publish('user:userAlreadyExists', uid);
    else await this.addUser(uid, name, email, phoneNo, mode, stored);
  }

  /** `prepared` is what staff stored before the user's first sign-in. The server keeps the permissions in it. */
  async addUser(
    uid: string,
    name: string,
    email: string,
    phoneNo: string,
    mode: SignInMode,
    prepared?: User,
  ): Promise<void> {
    const referrerId = (await this.store.get('referrer'))?.userId;
    const { language } = this.labels;
    const user = newUser({ name, email, phoneNo, loginMode: mode, referrerId, language }, new Date());
    await this.documents.set(`users/${uid}`, user);
    await this.store.remove('referrer');
    Object.assign(this.currentUser, { name, email, phoneNo });
    const { role = user.role, subRole, showPrices, accessByAdmin } = prepared ?? {};
    await this.userCache.save({ ...user, role, subRole, showPrices, accessByAdmin });
    this.bus.publish('user:userCreatedSuccessfully', uid, name, email, phoneNo, mode);
    void this.device.pushFCMToken(uid, user);
  }

  private async updateNameOfNewUser(
    name: string,
    email: string,
    uid: string,
    typedPhoneNo: string,
    birthday: string,
    customerGstNo: string | undefined,
    customInput: string | undefined,
  ): Promise<void> {
    const phoneNo = withCountryCode(typedPhoneNo, this.config.environment.defaultCountryCode);
    await this.documents.update(`users/${uid}`, {
      name,
      lowercaseName: name.toLowerCase(),
      email,
      phoneNo,
      birthday,
      customerGstNo,
      customInput,
    });
    this.bus.publish('user:updateNameOfNewUserSuccess');
    await this.documents.update(`chats/${this.currentUser.uid}`, { name, userPhoneNo: phoneNo });
    Object.assign(this.currentUser, { name, email, phoneNo });
    await this.store.set('userName', name);
  }
}
