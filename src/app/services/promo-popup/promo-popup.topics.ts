import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';

export interface PromoPopupTopics {
  'promo-popup:savePopup': [popup: PromoPopup];
  'promo-popup:savePopupSuccess': [];
  'promo-popup:getPopupData': [];
  'promo-popup:publishPopupData': [popup: PromoPopup | undefined];
  'promo-popup:savePromoVideo': [video: PromoVideo];
  'promo-popup:savePromoVideoSuccess': [];
  'promo-popup:getPromoVideoData': [];
  'promo-popup:publishPromoVideoData': [video: PromoVideo | undefined];
}
