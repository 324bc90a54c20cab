import type { WithId } from '#domain/cloud/values';
import type { PickedImage } from '#domain/product/picked-image';
import type { ImageChanges } from '#domain/product/product-changes';
import type { Offer } from '#domain/promo/offer';

interface OfferImages extends ImageChanges {
  newImages: readonly Required<PickedImage>[];
}

export interface OfferTopics {
  'offer:getOffers': [];
  'offer:publishOffers': [offers: WithId<Offer>[]];
  /**
   * Writes the given fields only. Undefined `images` keep the current ones. Without `offerId` it creates an offer, under
   * `offer.id` if that is set.
   */
  'offer:saveOffer': [
    offer: Partial<Omit<WithId<Offer>, 'images'>>,
    images: OfferImages | undefined,
    offerId: string,
  ];
  'offer:saveOfferSuccess': [];
  'offer:deleteOffer': [offerId: string];
  'offer:deleteOfferSucess': [];
  'offer:updateOffersPostionSucess': [];
}
