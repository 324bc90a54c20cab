import { inject, Service } from '@angular/core';
import { newestFirst, type Query } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Rating } from '#domain/rating/rating';
import type { Result } from '#app/bus/bus';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import type { RatingDraft } from './rating.topics.ts';

/** The number of ratings on a product page. */
const PREVIEW_SIZE = 3;

/** Submits product and order ratings, and reads the approved ratings of a product. */
@Service()
export class RatingService {
  private readonly bus = serviceBus('rating-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);
  /** The pages loaded so far, of the product that was opened last. */
  private allRatings: readonly WithId<Rating>[] = [];

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('rating:submitRating', (...args) => this.submitRating(...args));
    bus.on('rating:submitOrderRating', (...args) => this.submitOrderRating(...args));
    bus.on('rating:checkProductBought', productId => this.checkProductBought(productId));
    bus.on('rating:getLimitedProductRatings', productId => this.getLimitedProductRatings(productId));
    bus.on('rating:getMoreRatings', productId => this.loadNextPage(productId));
    bus.on('rating:getRatings', productId => {
      this.allRatings = [];
      return this.loadNextPage(productId);
    });
  }

  private async submitRating(
    ...[{ photos, ...rating }, productId, index, orderId]: Topics['rating:submitRating']
  ): Promise<void> {
    const line = index < 0 ? undefined : { orderId, index };
    await this.functions.call('ratings-submitRating', { ...rating, productId, line });
    const uid = (await this.store.get('uid')) ?? '';
    await this.uploadPhotos(`productRatings/${productId}/${uid}`, photos);
    this.bus.publish('rating:submitRatingSuccess');
  }

  private async submitOrderRating(
    ...[{ rating, review, photos }, orderId]: Topics['rating:submitOrderRating']
  ): Promise<void> {
    await this.functions.call('ratings-submitOrderRating', { rating, review, orderId });
    await this.uploadPhotos(`orders/${orderId}/rating`, photos);
    this.bus.publish('rating:submitOrderRatingSuccess');
  }

  /** The server adds each photo to the stored rating. */
  private async uploadPhotos(folder: string, photos: RatingDraft['photos']): Promise<void> {
    for (const { url } of photos) await this.files.upload(`${folder}/images/${Date.now()}.png`, url);
  }

  private async checkProductBought(productId: string): Promise<Result<'rating:checkProductBought'>> {
    const check = await this.functions.call('ratings-checkProductBought', { productId });
    if (check.isBought && check.isReviewed) this.bus.publish('rating:productReviewed');
    else this.bus.publish('rating:productChecked', check.isBought);
    return check;
  }

  private async getLimitedProductRatings(productId: string): Promise<void> {
    const ratings = await this.listApproved(productId, { limit: PREVIEW_SIZE });
    const product = ratings.length ? await this.documents.read(`products/${productId}`) : undefined;
    this.bus.publish('rating:limitedProductRatings', ratings, product?.rating ?? null, productId);
  }

  private async loadNextPage(productId: string): Promise<void> {
    const loaded = this.allRatings;
    const last = loaded.at(-1);
    const limit = this.config.environment.scrollLimit;
    const page = await this.listApproved(productId, { limit, after: last && [last.createdAt, last.id] });
    if (loaded !== this.allRatings) return; // another request has replaced the list
    this.allRatings = [...loaded, ...page];
    if (page.length < limit) this.bus.publish('rating:noMoreRatings');
    this.bus.publish('rating:productRatings', this.allRatings);
  }

  private listApproved(productId: string, page: Pick<Query, 'limit' | 'after'>): Promise<WithId<Rating>[]> {
    return this.documents.list(`products/${productId}/ratings`, {
      where: [['status', '==', 'approved']],
      ...newestFirst('createdAt'),
      ...page,
    });
  }
}
