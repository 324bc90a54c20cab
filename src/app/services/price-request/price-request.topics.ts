export interface PriceRequestTopics {
  'price-req:sendPriceRequest': [uid: string];
  /** What became of it, for the person to read. */
  'price-req:sendPriceRequestSuccess': [message: string];
}
