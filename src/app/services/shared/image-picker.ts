import { inject, Service } from '@angular/core';
import { DeviceCamera } from '#app/platform/device/device-camera';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { SharedService } from './shared.service.ts';

/** Asks where pictures come from: a new one from the camera, or some that the phone has. */
@Service()
export class ImagePicker {
  private readonly camera = inject(DeviceCamera);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly shared = inject(SharedService);

  /** `add` is called with data URLs, and not at all when the person changes their mind. */
  imageActionSheet(add: (pictures: string[]) => void): Promise<void> {
    const { image_actionsheet_header_text, camera, gallery, cancel } = this.labels.labels.SHARED;
    const choose = async (pictures: () => Promise<string[]>) => {
      const chosen = await this.errors.guard('picture-choice:imageActionSheet', pictures);
      if (chosen?.length) add(chosen);
    };
    return this.shared.presentActionSheet({
      header: image_actionsheet_header_text,
      buttons: [
        {
          text: camera,
          icon: 'camera-outline',
          handler: () => void choose(async () => [await this.camera.takePicture()]),
        },
        {
          text: gallery,
          icon: 'images-outline',
          handler: () => void choose(() => this.camera.choosePictures()),
        },
        { text: cancel, icon: 'close', role: 'cancel' },
      ],
    });
  }
}
