import { inject, Service } from '@angular/core';
import { DeviceCamera, isAccessDenied } from '#app/platform/device/device-camera';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ActionSheets } from '../dialogs/action-sheets.ts';
import { Dialogs } from '../dialogs/dialogs.ts';

/** Lets the user take a photo or pick images from the gallery. */
@Service()
export class ImagePicker {
  private readonly actionSheets = inject(ActionSheets);
  private readonly camera = inject(DeviceCamera);
  private readonly dialogs = inject(Dialogs);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);

  /** Calls `add` with data URLs, unless the user cancels. */
  imageActionSheet(add: (images: string[]) => void): Promise<void> {
    const { image_actionsheet_header_text, camera, gallery, cancel } = this.labels.labels.SHARED;
    const choose = async (request: () => Promise<string[]>) => {
      const images = await this.choose('image-picker:imageActionSheet', request);
      if (images.length) add(images);
    };
    return this.actionSheets.present({
      header: image_actionsheet_header_text,
      buttons: [
        {
          text: camera,
          icon: 'camera-outline',
          handler: () => void choose(() => this.camera.takePhoto()),
        },
        {
          text: gallery,
          icon: 'images-outline',
          handler: () => void choose(() => this.camera.pickImages()),
        },
        { text: cancel, icon: 'close', role: 'cancel' },
      ],
    });
  }

  /** Runs a request of `DeviceCamera`. Tells the user about missing permissions, and about images that cannot be decoded. */
  async choose(location: string, request: () => Promise<string[]>): Promise<string[]> {
    const { camera_not_allowed, unreadable_image } = this.labels.labels.SHARED;
    const images = await request().catch((error: unknown) => {
      if (isAccessDenied(error)) void this.dialogs.presentAlert(camera_not_allowed, undefined, 'failure');
      else this.errors.log(error, location);
      return [];
    });
    const readable = images.filter(Boolean);
    if (readable.length < images.length)
      void this.dialogs.presentAlert(unreadable_image, undefined, 'failure');
    return readable;
  }
}
