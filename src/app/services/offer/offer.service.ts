import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { StoredImage } from '#domain/product/image';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { ResumableSaves } from '../shared/resumable-saves.ts';

/** Lists, saves and deletes the offers of the offers tab. */
@Service()
export class OfferService {
  private readonly bus = serviceBus('offer-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly saves = inject(ResumableSaves);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('offer:getOffers', async () =>
      bus.publish('offer:publishOffers', await this.documents.list('offers', newestFirst('sortedAt'))),
    );
    bus.on('offer:saveOffer', (...args) => this.saveOffer(...args));
    bus.on('offer:deleteOffer', async offerId => {
      await this.documents.delete(`offers/${offerId}`);
      bus.publish('offer:deleteOfferSucess');
      bus.publish('offer:getOffers');
    });
  }

  /** Stores a `sortedAt` between those of the offer's new neighbors. Returns whether the write succeeded. */
  updateOffersPosition(offerId: string, sortedAt: Date): Promise<boolean> {
    return this.errors.succeeds('offer-service:updateOffersPosition', async () => {
      await this.documents.update(`offers/${offerId}`, { sortedAt });
      this.bus.publish('offer:updateOffersPostionSucess');
    });
  }

  private async saveOffer(
    ...[{ id: newId, sortedAt, ...fields }, gallery, offerId]: Topics['offer:saveOffer']
  ): Promise<void> {
    const path = `offers/${offerId || newId || this.documents.newId()}` as const;
    await this.saves.run(path, async save => {
      // An edit does not write `sortedAt`: the list may have been reordered while the editor was open.
      await (offerId ? save.update(fields) : save.create(fields, { images: [], sortedAt }));
      if (!gallery) return;
      const { newImages, loadedImages } = gallery;
      const stored = (await this.documents.read(path))?.images ?? [];
      for (const { imageId, base64Img } of newImages)
        if (!stored.some(image => image.imageId === imageId))
          await this.files.upload(`${path}/images/${imageId}.png`, base64Img);
      // Removed images are dropped last, so that a failed upload does not leave the offer without any.
      const changes = { images: gallery.images as readonly StoredImage[], loadedImages };
      await save.update(changes);
    });
    this.bus.publish('offer:saveOfferSuccess');
    this.bus.publish('offer:getOffers');
  }
}
