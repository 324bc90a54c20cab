import { ElementRef, inject, Injectable, signal } from '@angular/core';
import { DeviceCamera } from '#app/platform/device/device-camera';
import { saveImage } from '#app/platform/device/save-image';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { handleBackButton } from '#app/platform/navigation/handle-back-button';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ORDER_HISTORY_ROUTE } from '#app/services/order/order-payment-results';
import { ImagePicker } from '#app/services/shared/image-picker';
import { drawPayeeDetails } from './draw-payee-details.ts';

/** What the pages for payments outside the app share: the proof image and the payee's details. Provided by the page. */
@Injectable()
export class ManualPayment {
  /** The proof as a data URL. Empty until one is chosen. */
  readonly userScreenShot = signal('');
  readonly exitRoute = ORDER_HISTORY_ROUTE;

  private readonly actionSheets = inject(ActionSheets);
  private readonly camera = inject(DeviceCamera);
  private readonly dialogs = inject(Dialogs);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly picker = inject(ImagePicker);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const navigation = inject(NavController);
    // Ionic's own handler would return to the payment page.
    handleBackButton(async next => {
      if (host.classList.contains('ion-page-hidden')) next();
      else await navigation.navigateRoot(this.exitRoute);
    });
  }

  uploadPaymentSS(): Promise<void> {
    const { image_actionsheet_header_text, gallery, cancel } = this.labels.labels.SHARED;
    return this.actionSheets.present({
      header: image_actionsheet_header_text,
      buttons: [
        { text: gallery, icon: 'images-outline', handler: () => void this.uploadSS() },
        { text: cancel, icon: 'close', role: 'cancel' },
      ],
    });
  }

  async imgZoom(url: string): Promise<void> {
    await this.modalPages.showImages([{ url }]);
  }

  /** Saves the payee's details, so that the customer can open them in a banking app. */
  async takeScreenShot(imageUrl: string, details = ''): Promise<void> {
    const { file_downloaded_to_downloads, file_not_downloaded } = this.labels.labels.SHARED;
    try {
      await saveImage('UPI-INFO.jpg', await drawPayeeDetails(imageUrl, details));
      await this.dialogs.presentToast(file_downloaded_to_downloads, 2000, 'above-footer');
    } catch (error) {
      this.errors.log(error, 'up-manual-payment-page:takeScreenShot');
      await this.dialogs.presentAlert(file_not_downloaded, undefined, 'failure');
    }
  }

  private async uploadSS(): Promise<void> {
    const [image] = await this.picker.choose('up-manual-payment-page:uploadSS', () =>
      this.camera.pickImage(),
    );
    if (image) this.userScreenShot.set(image);
  }
}
