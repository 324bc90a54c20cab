import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Functions } from '#app/platform/cloud/functions';
import { LabelService } from '#app/platform/labels/label.service';
import { ChatService } from '../chat/chat.service.ts';

/** Sends a customer's request to see prices or to get a quote, in shops that hide prices. */
@Service()
export class PriceRequestService {
  private readonly bus = serviceBus('price-request-service');
  private readonly chat = inject(ChatService);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);

  initializeSubscriptions(): void {
    this.bus.on('price-req:sendPriceRequest', uid => this.sendPriceRequest(uid));
    this.bus.on('price-req:requestForQuote', (...args) => this.requestForQuote(...args));
  }

  private async requestForQuote(productName: string, quantity: number, uid: string): Promise<void> {
    const { interested_in_buying, quantities_of, please_quote } = this.labels.labels.PRICE_REQUEST_SERVICE;
    const message = `${interested_in_buying} ${quantity} ${quantities_of} "${productName}". ${please_quote}`;
    if (!(await this.chat.sendMsg({ type: 'txt', author: 'user', message }, uid)))
      throw new Error('The request for a quote was not stored');
    this.bus.publish('price-req:requestForQuoteSuccess');
  }

  private async sendPriceRequest(uid: string): Promise<void> {
    const { status } = await this.functions.call('products-sendPriceRequest', uid);
    const { PRICE_REQUEST_SERVICE } = this.labels.labels;
    const messages: Partial<Record<string, string>> = {
      sent: PRICE_REQUEST_SERVICE.request_send_succesfully,
      already_sent: PRICE_REQUEST_SERVICE.request_already_send,
    };
    this.bus.publish(
      'price-req:sendPriceRequestSuccess',
      messages[status ?? ''] ?? PRICE_REQUEST_SERVICE.problem_in_sending_request,
    );
  }
}
