import type { WithId } from '#domain/cloud/values';
import type { PriceRequest } from '#domain/price-request/price-request';

export interface PriceRequestTopics {
  'price-req:sendPriceRequest': [uid: string];
  /** The outcome, as a user-facing message. */
  'price-req:sendPriceRequestSuccess': [message: string];
  /** Asks for a quote in the user's chat with the shop. */
  'price-req:requestForQuote': [productName: string, quantity: number, uid: string];
  'price-req:requestForQuoteSuccess': [];

  // Staff only. A request's id is its user's id.
  /** Publishes the requests, newest first, and again after every change until "price-req:removePriceRequestsSubs". */
  'price-req:getAllPriceRequests': [limit?: number];
  'price-req:publishAllPriceRequests': [requests: WithId<PriceRequest>[]];
  'price-req:removePriceRequestsSubs': [];
  'price-req:rejectPriceRequest': [id: string];
  'price-req:rejectPriceRequestSuccess': [];
  'price-req:acceptPriceRequest': [id: string];
  /** Also published if the server refused; `message` then says so. */
  'price-req:acceptPriceRequestSuccess': [message: string, isDone: boolean];
}
