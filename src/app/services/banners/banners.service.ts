import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import { isPendingUpload } from '#domain/product/picked-image';
import { bannerId, type Banner } from '#domain/promo/banner';
import { readSettings } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

const SWITCH_PATH = 'features/banners';
const SLOTS_PATH = 'features/banners/images';

/** Reads and saves the ten banner slots and their switch. */
@Service()
export class BannersService {
  private readonly bus = serviceBus('banners-service');
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);
  private subscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('banners:getBanners', async () =>
      bus.publish('banners:publishBanners', await documents.list(SLOTS_PATH)),
    );
    bus.on('banners:getSubscribedBanners', () => {
      this.subscription?.stop();
      this.subscription = documents.watch(SLOTS_PATH, {}, banners =>
        bus.publish('banners:publishSubscribedBanners', banners),
      );
    });
    bus.on('banners:getBannersActiveStatus', async () =>
      bus.publish('banners:publishBannersActiveStatus', await readSettings(documents, SWITCH_PATH)),
    );
    bus.on('banners:changeBannersStatus', async isActive => {
      await documents.merge(SWITCH_PATH, { isActive });
      bus.publish('banners:changeBannersStatusSuccess');
    });
    bus.on('banners:saveBanner', (banner, slot) => this.saveBanner(banner, bannerId(slot)));
    bus.on('banners:removeBanner', async slot => {
      await documents.delete(`${SLOTS_PATH}/${bannerId(slot)}`);
      bus.publish('banners:removeBannerSuccess');
    });
  }

  /** The server keeps the old image until the new one is uploaded. */
  private async saveBanner({ org, ...banner }: Banner, id: string): Promise<void> {
    const clearedImage = org === '' ? { org } : {};
    await this.documents.updateOrCreate(`${SLOTS_PATH}/${id}`, {
      ...banner,
      ...clearedImage,
      uploadedAt: fieldOp.now,
    });
    if (isPendingUpload(org)) await this.files.upload(`banners/images/${id}/${id}.png`, org!);
    this.bus.publish('banners:saveBannerSuccess');
  }
}
