import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';

export interface PromoPopupTopics {
  /** Writes the given fields only. So does "promo-popup:savePromoVideo". */
  'promo-popup:savePopup': [changes: Partial<PromoPopup>];
  'promo-popup:savePopupSuccess': [];
  'promo-popup:getPopupData': [];
  'promo-popup:publishPopupData': [popup: PromoPopup | undefined];
  'promo-popup:savePromoVideo': [changes: Partial<PromoVideo>];
  'promo-popup:savePromoVideoSuccess': [];
  'promo-popup:getPromoVideoData': [];
  'promo-popup:publishPromoVideoData': [video: PromoVideo | undefined];
}
