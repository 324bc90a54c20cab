import { inject, Service } from '@angular/core';
import type { ResaleDetails } from '#domain/order/resale';
import { readSettings } from '#domain/settings/read-settings';
import type { User } from '#domain/user/user';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';

type AgentContact = Pick<User, 'name' | 'phoneNo'>;

/** The invoice, signature, resale record and agent of a placed order. `docId` is the order's document id. */
@Service()
export class OrderExtras {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly functions = inject(Functions);

  /** Whether the shop generates invoices by itself. */
  async hasAutomaticInvoices(): Promise<boolean> {
    const info = await this.errors.guard('order-service:hasAutomaticInvoices', () =>
      readSettings(this.documents, 'payment/info'),
    );
    return info?.generateInvoice !== false;
  }

  /** Uploads a data URL, which the server stores as the order's `userSignUrl`. Returns whether it succeeded. */
  submitUserSign(image: string, docId: string): Promise<boolean> {
    return this.errors.succeeds('order-service:submitUserSign', () =>
      this.files.upload(`orders/${docId}/signature/${Date.now()}.png`, image),
    );
  }

  saveResaleData(details: ResaleDetails, docId: string): Promise<boolean> {
    return this.errors.succeeds('order-service:saveResaleData', () =>
      this.functions.call('orders-saveResaleData', { ...details, orderId: docId }),
    );
  }

  getDeliveryAgent(docId: string): Promise<AgentContact | null> {
    return this.functions.call('orders-getDeliveryAgent', { orderId: docId });
  }
}
