import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { ChatService } from '../chat/chat.service.ts';

/** Asks for a quote in the customer's chat with the shop. */
@Service()
export class QuoteRequests {
  private readonly bus = serviceBus('price-request-service');
  private readonly chat = inject(ChatService);
  private readonly labels = inject(LabelService);

  initializeSubscriptions(): void {
    this.bus.on('price-req:requestForQuote', (...args) => this.requestForQuote(...args));
  }

  private async requestForQuote(productName: string, quantity: number, uid: string): Promise<void> {
    const message = this.labels.get('PRICE_REQUEST_SERVICE.interested_in_buying', {
      quantity,
      product: productName,
    });
    if (!(await this.chat.sendMsg({ type: 'txt', author: 'user', message }, uid)))
      throw new Error('The request for a quote was not stored');
    this.bus.publish('price-req:requestForQuoteSuccess');
  }
}
