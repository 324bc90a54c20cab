import { inject, Service } from '@angular/core';
import { fieldOp, type WithId } from '#domain/cloud/values';
import { deliversTo } from '#domain/delivery/delivers-to';
import type { DayOfSlots, CustomDeliveryOption, DeliverySettings } from '#domain/delivery/delivery-settings';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import { readDeliverySettings, readSettings, withDefaults } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Delivery settings, pincodes and slots, and order quotes that include delivery. */
@Service()
export class DeliverySettingsService {
  private readonly bus = serviceBus('delivery-settings-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);
  private lastQuoteRequestId = 0;

  initializeSubscriptions(): void {
    this.bus.on('delivery-settings:saveDeliverySettings', settings => this.saveDeliverySettings(settings));
    this.bus.on('delivery-settings:getDeliverySettingsData', () => this.getDeliverySettingsData());
    this.bus.on('delivery-settings:getOrderPaymentDetails', (...order) =>
      this.getOrderPaymentDetails(...order),
    );
    this.bus.on('delivery-settings:checkPincode', pincode => this.checkPincode(pincode));
    this.bus.on('delivery-settings:getSlotsWithDate', day => this.getSlotsWithDate(day));
    this.bus.on('delivery-settings:updateSlot', day => this.updateSlot(day));
    this.bus.on('delivery-settings:getManageSlots', () => this.getManageSlots());
  }

  /** Refreshes the cached settings, which the sign-in reads to decide whether to ask for a pincode. */
  deliverySettingsDataInStorage(): Promise<void> {
    return this.errors.guard('delivery-settings-service:deliverySettingsDataInStorage', async () => {
      await this.store.set('deliverySettings', await this.readSettings());
    });
  }

  /** Returns the delivery options besides the standard one, or undefined if the read fails. */
  getCustomDelivery(): Promise<WithId<CustomDeliveryOption>[] | undefined> {
    return this.errors.guard('delivery-settings-service:getCustomDelivery', async () => {
      const options = await this.documents.list('features/delivery/custom');
      return options.map(option => ({
        ...withDefaults('features/delivery/custom/{name}', option),
        id: option.id,
      }));
    });
  }

  /** Returns the settings of the option that an order was placed with, or undefined if the read fails. */
  getSettingsOf({ deliveryOption }: Pick<Order, 'deliveryOption'>): Promise<DeliverySettings | undefined> {
    return this.errors.guard('delivery-settings-service:getSettingsOf', () =>
      readDeliverySettings(this.documents, deliveryOption),
    );
  }

  private async saveDeliverySettings(
    settings: Topics['delivery-settings:saveDeliverySettings'][0],
  ): Promise<void> {
    await this.documents.merge('features/delivery', settings);
    this.bus.publish('delivery-settings:saveDeliverySettingsSuccess');
  }

  private async getDeliverySettingsData(): Promise<void> {
    this.bus.publish('delivery-settings:publishDeliverySettingsData', await this.readSettings());
  }

  /** Publishes only the latest request's quote: an earlier response may arrive later, priced for another address. */
  private async getOrderPaymentDetails(
    ...[address, products, isGstApplicable, option]: Topics['delivery-settings:getOrderPaymentDetails']
  ): Promise<void> {
    const requestId = ++this.lastQuoteRequestId;
    const region = await this.store.get('region');
    const quote = await this.functions.call('orders-getOrderPaymentDetails', {
      address,
      products: products.filter(({ orderType }) => orderType !== 'free'),
      isGstApplicable,
      ...(region && { regionId: region.id }),
      customDeliverySettings: option,
    });
    if (requestId === this.lastQuoteRequestId)
      this.bus.publish('delivery-settings:publishOrderPaymentDetails', quote);
  }

  private async checkPincode(pincode: string): Promise<void> {
    if (deliversTo(pincode, await this.readSettings()))
      this.bus.publish('delivery-settings:pincodeDeliverable');
    else this.bus.publish('delivery-settings:pincodeNotDeliverable');
  }

  private async getSlotsWithDate(day: string): Promise<DayOfSlots | undefined> {
    const slots = await this.documents.read(`features/delivery/manageSlots/${day}`);
    this.bus.publish('delivery-settings:slotsWithDate', slots);
    return slots;
  }

  /** Keeps what others have changed in the other slots. The server maintains each slot's order count. */
  private async updateSlot({ date, edits }: Topics['delivery-settings:updateSlot'][0]): Promise<void> {
    const day = slotsDocumentId(date, this.config.environment.timeZone);
    await this.documents.merge(`features/delivery/manageSlots/${day}`, {
      slots: fieldOp.editRows(['start', 'end'], edits),
    });
    this.bus.publish('delivery-settings:slotUpdated');
  }

  private async getManageSlots(): Promise<void> {
    const days = await this.documents.list('features/delivery/manageSlots');
    this.bus.publish('delivery-settings:publishManageSlots', days);
  }

  private readSettings(): Promise<DeliverySettings> {
    return readSettings(this.documents, 'features/delivery');
  }
}
