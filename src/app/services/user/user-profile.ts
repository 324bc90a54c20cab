import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Role } from '#domain/user/role';
import { defaultProfileImage, type User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from './current-user.ts';

/** Reads and updates the user's own profile. */
@Service()
export class UserProfile {
  private readonly bus = serviceBus('user-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly currentUser = inject(CurrentUser);
  private readonly store = inject(LocalStore);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('user:getUserInfo', async () =>
      bus.publish('user:publishUserInfo', await this.getUserDetails(this.currentUser.uid)),
    );
    bus.on('user:getUserDetails', async (mode, uid) => {
      if (mode !== 'return') bus.publish('user:publishUserDetails', await this.getUserDetails(uid));
    });
    bus.on('user:updateUserDetails', (...changes) => this.updateUserDetails(...changes));
    bus.on('user:addUserImage', dataUrl => this.addUserImage(dataUrl));
    bus.onFailure('user:addUserImage', () => bus.publish('user:uploadProdilePicFailure'));
    bus.on('user:acceptTermsAndConds', uid => this.acceptTermsAndConds(uid));
    bus.on('user:saveLanguage', language => this.saveLanguage(language));
  }

  /** Returns undefined if the user has no document. `uid` defaults to the signed-in user. */
  async getUserDetails(uid?: string): Promise<WithId<User> | undefined> {
    const userId = uid ?? (await this.store.get('uid'));
    return userId ? this.documents.read(`users/${userId}`) : undefined;
  }

  /** Returns whether the write succeeded. */
  deleteProfilePic(): Promise<boolean> {
    return this.errors.succeeds('user-service:deleteProfilePic', async () => {
      const uid = await this.store.get('uid');
      if (!uid) throw new Error('Deleting the profile image requires a signed-in user');
      await this.documents.update(`users/${uid}`, { dP: defaultProfileImage });
      await this.store.set('userPic', defaultProfileImage); // shown in the side menu
    });
  }

  private async updateUserDetails(
    name: string,
    email: string,
    birthday: string,
    role: Role | undefined,
  ): Promise<void> {
    const lowercaseName = name.toLowerCase();
    await this.documents.update(`users/${this.currentUser.uid}`, { name, lowercaseName, email, birthday });
    if (role === 'user') await this.documents.update(`chats/${this.currentUser.uid}`, { name });
    Object.assign(this.currentUser, { name, email });
    await this.store.set('userName', name);
    this.bus.publish('user:updateUserDetailsSuccess');
  }

  private async addUserImage(dataUrl: string): Promise<string> {
    const { uid } = this.currentUser;
    const dP = await this.files.upload(`profile/${uid}/images/${Date.now()}.png`, dataUrl);
    await this.documents.update(`users/${uid}`, { dP });
    await this.store.set('userPic', dP);
    this.bus.publish('user:uploadProdilePicSuccess', dP);
    return dP;
  }

  /** A failure is only logged: the next start of the app stores the language, too. */
  private async saveLanguage(language: string): Promise<void> {
    const { uid } = this.currentUser;
    if (uid)
      await this.errors.guard('user-service:saveLanguage', () =>
        this.documents.update(`users/${uid}`, { language }),
      );
  }

  private async acceptTermsAndConds(uid: string): Promise<void> {
    await this.documents.update(`users/${uid}`, { readTerms: true });
    this.bus.publish('user:termsAndCondsAcceptedSuccess');
  }
}
