import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { WithId } from '#domain/cloud/values';
import { isEmailAddress } from '#domain/user/email-address';
import { defaultProfileImage, defaultUserName, type User } from '#domain/user/user';
import { screenBus } from '#app/bus/screen-bus';
import { DateFieldComponent } from '#app/components/ui/date-field/date-field.component';
import { type FieldError, FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { DeviceCamera } from '#app/platform/device/device-camera';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar } from '#app/platform/ionic';
import { IonInput } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalStore } from '#app/platform/storage/local-store';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ImagePicker } from '#app/services/shared/image-picker';
import { UserService } from '#app/services/user/user.service';

/** The signed-in user's profile, for every role. The phone number is read-only. */
@Component({
  selector: 'app-profile',
  imports: [
    DateFieldComponent,
    FieldErrorComponent,
    FormsModule,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonToolbar,
    LoadingStateComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './profile.page.html',
  styleUrl: './profile.page.css',
})
export default class ProfilePage {
  /** Undefined until it is known, and null if there is none. */
  protected readonly userData = signal<WithId<User> | null | undefined>(undefined);
  protected readonly userName = signal('');
  protected readonly userEmail = signal('');
  protected readonly error = signal<FieldError | undefined>(undefined);
  protected readonly birthday = signal('');
  protected readonly maxDate = new Date().toISOString();
  /** Whether a field was edited since the page was entered. */
  protected readonly showUpdate = signal(false);
  protected readonly canUpdate = computed(() => this.showUpdate() && !!(this.userName() || this.userEmail()));

  private readonly bus = screenBus('profile-page');
  private readonly actionSheets = inject(ActionSheets);
  private readonly camera = inject(DeviceCamera);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly picker = inject(ImagePicker);
  private readonly store = inject(LocalStore);
  private readonly user = inject(UserService);

  constructor() {
    this.bus.on('user:publishUserInfo', user => this.publishUserInfo(user));
    this.getUserInfo();
  }

  ionViewDidEnter(): void {
    this.showUpdate.set(false);
  }

  protected getUserInfo(): void {
    this.userData.update(user => user ?? undefined);
    this.bus.publish('user:getUserInfo');
  }

  protected imageActionSheet(): Promise<void> {
    const {
      image_actionsheet_header_text,
      camera,
      gallery,
      cancel,
      delete: remove,
    } = this.labels.labels.SHARED;
    return this.actionSheets.present({
      header: image_actionsheet_header_text,
      buttons: [
        { text: camera, icon: 'camera-outline', handler: () => void this.addCameraImage() },
        { text: gallery, icon: 'images-outline', handler: () => void this.addGalleryImage() },
        { text: remove, icon: 'trash-outline', handler: () => void this.deleteProfilePic() },
        { text: cancel, icon: 'close', role: 'cancel' },
      ],
    });
  }

  protected async update(): Promise<void> {
    this.userEmail.update(email => email.trim());
    if (this.userEmail() && !isEmailAddress(this.userEmail())) {
      this.error.set({ field: 'email', message: this.labels.labels.PROFILE.enter_valid_email });
      return;
    }
    await this.dialogs.presentLoading();
    const { succeeded, error } = await this.bus.request(
      'user:updateUserDetails',
      this.userName(),
      this.userEmail(),
      this.birthday(),
      await this.store.get('userRole'),
    );
    await (succeeded
      ? this.dialogs.presentSuccess(this.labels.labels.PROFILE.image_updated_msg)
      : this.dialogs.presentFailure(error));
  }

  private addCameraImage(): Promise<void> {
    return this.addImage('addCameraImage', () => this.camera.takePhoto());
  }

  private addGalleryImage(): Promise<void> {
    return this.addImage('addGalleryImage', () => this.camera.pickImage());
  }

  private async addImage(caller: string, request: () => Promise<string[]>): Promise<void> {
    const [image] = await this.picker.choose(`profile-page:${caller}`, request);
    if (!image) return;
    await this.dialogs.presentLoading();
    const { succeeded, result: url, error } = await this.bus.request('user:addUserImage', image);
    if (!succeeded) return this.dialogs.presentFailure(error);
    this.showImage(url);
    await this.dialogs.presentSuccess(this.labels.labels.PROFILE.image_uploaded_msg);
  }

  private async deleteProfilePic(): Promise<void> {
    await this.dialogs.presentLoading();
    const isDeleted = await this.user.deleteProfilePic();
    if (!isDeleted) return this.dialogs.presentFailure();
    void this.dialogs.dismissLoading();
    this.showImage(defaultProfileImage);
  }

  private publishUserInfo(user: WithId<User> | undefined): void {
    this.userData.set(user ?? null);
    this.userName.set(!user || user.name === defaultUserName ? '' : user.name);
    this.userEmail.set(user?.email || '');
    this.birthday.set(user?.birthday || '');
  }

  private showImage(dP: string): void {
    this.userData.update(user => user && { ...user, dP });
  }
}
