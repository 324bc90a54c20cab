import type { WithId } from '#domain/cloud/values';
import type { Offer } from '#domain/promo/offer';

export interface OfferTopics {
  'offer:getOffers': [];
  'offer:publishOffers': [offers: WithId<Offer>[]];
  /**
   * Writes the given fields only. `images` holds stored images and data URLs, in display order; undefined keeps the
   * current ones. Without `offerId` it creates an offer, under `offer.id` if that is set.
   */
  'offer:saveOffer': [
    offer: Partial<Omit<WithId<Offer>, 'images'>>,
    images: Offer['images'],
    offerId: string,
  ];
  'offer:saveOfferSuccess': [];
  'offer:deleteOffer': [offerId: string];
  'offer:deleteOfferSucess': [];
  'offer:updateOffersPostionSucess': [];
}
