export interface PriceRequestTopics {
  'price-req:sendPriceRequest': [uid: string];
  /** The outcome, as a user-facing message. */
  'price-req:sendPriceRequestSuccess': [message: string];
}
