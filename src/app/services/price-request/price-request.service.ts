import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Functions } from '#app/platform/cloud/functions';
import { LabelService } from '#app/platform/labels/label.service';

/** Sends a customer's request to see prices, in shops that hide them. */
@Service()
export class PriceRequestService {
  private readonly bus = serviceBus('price-request-service');
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);

  initializeSubscriptions(): void {
    this.bus.on('price-req:sendPriceRequest', uid => this.sendPriceRequest(uid));
  }

  private async sendPriceRequest(uid: string): Promise<string> {
    const { status } = await this.functions.call('products-sendPriceRequest', uid);
    const { PRICE_REQUEST_SERVICE } = this.labels.labels;
    const messages: Partial<Record<string, string>> = {
      sent: PRICE_REQUEST_SERVICE.request_send_succesfully,
      already_sent: PRICE_REQUEST_SERVICE.request_already_send,
    };
    const message = messages[status] ?? PRICE_REQUEST_SERVICE.problem_in_sending_request;
    this.bus.publish('price-req:sendPriceRequestSuccess', message);
    return message;
  }
}
