import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import { isPendingUpload } from '#domain/product/picked-image';
import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';

/** Reads and saves the promotional popup shown at app start, and the promo video. */
@Service()
export class PromoPopupService {
  /** True once the popup has been shown in this app run. */
  isPromoPopupViewed = false;

  private readonly bus = serviceBus('promo-popup-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('promo-popup:savePopup', async ({ banner, ...popup }) => {
      await documents.updateOrCreate('popups/launch', {
        ...popup,
        banner: withoutPicked(banner),
        lastUpdatedAt: fieldOp.now,
      });
      await this.uploadPicked(banner, 'popups/launch');
      bus.publish('promo-popup:savePopupSuccess');
    });
    bus.on('promo-popup:savePromoVideo', async ({ thumbnail, ...video }) => {
      await documents.updateOrCreate('videos/promo', {
        ...video,
        thumbnail: withoutPicked(thumbnail),
        lastUpdatedAt: fieldOp.now,
      });
      await this.uploadPicked(thumbnail, 'videos/promo');
      bus.publish('promo-popup:savePromoVideoSuccess');
    });
    bus.on('promo-popup:getPopupData', async () =>
      bus.publish('promo-popup:publishPopupData', await this.documents.readFields('popups/launch')),
    );
    bus.on('promo-popup:getPromoVideoData', async () =>
      bus.publish('promo-popup:publishPromoVideoData', await this.documents.readFields('videos/promo')),
    );
  }

  /** Returns undefined if there is no popup or the read fails. */
  getPopupData(): Promise<PromoPopup | undefined> {
    return this.errors.guard('promo-popup-service:getPopupData', () =>
      this.documents.readFields('popups/launch'),
    );
  }

  getPromoVideoData(): Promise<PromoVideo | undefined> {
    return this.errors.guard('promo-popup-service:getPromoVideoData', () =>
      this.documents.readFields('videos/promo'),
    );
  }

  /** A newly picked image is uploaded separately. The server keeps the old image until then. */
  private async uploadPicked(image: { url?: string } | undefined, path: string): Promise<void> {
    if (isPendingUpload(image?.url)) await this.files.upload(`${path}/image/${Date.now()}.png`, image!.url!);
  }
}

const withoutPicked = <Image extends { url?: string }>(image?: Image) =>
  isPendingUpload(image?.url) ? undefined : image;
