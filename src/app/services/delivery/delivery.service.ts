import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { agentPositionPath } from '#domain/delivery/agent-position';
import { formatAddress } from '#domain/order/destination';
import type { Order } from '#domain/order/order';
import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { LabelService } from '#app/platform/labels/label.service';
import { BackgroundLocation } from '#app/platform/device/background-location';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { OrderActions } from '../user/order-actions.ts';

/** The delivery agent's actions and order look-ups, the agent's position, and geocoding for the map pickers. */
@Service()
export class DeliveryService {
  private readonly bus = serviceBus('delivery-service');
  private readonly backgroundLocation = inject(BackgroundLocation);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly labelService = inject(LabelService);
  private readonly orderActions = inject(OrderActions);
  private readonly store = inject(LocalStore);
  private positionSubscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus, orderActions } = this;
    bus.on('delivery:startDelivery', (orderId, address) => this.startDelivery(orderId, address));
    bus.on('delivery:updateDeliveryStatus', async (...[orderId, status, destination]) => {
      if (status === 'inProgress') return this.markInProgress(orderId, destination);
      await orderActions.changeStatus({ orderId, status: 'Delivered' });
      bus.publish('delivery:finishedNavigationSuccess');
    });
    bus.on('delivery:dispacthOrderByAgent', async orderId => {
      await orderActions.changeStatus({ orderId, status: 'Dispatched' });
      bus.publish('delivery:dispacthOrderByAgentSuccessfully');
    });
    bus.on('delivery:deliverOrderByAgent', async orderId => {
      await orderActions.changeStatus({ orderId, status: 'Delivered' });
      bus.publish('delivery:deliverOrderByAgentSuccessfully');
    });
    bus.on('delivery:updateLatLongOfDeliveryAgent', async (latitude, longitude) => {
      if (await this.backgroundLocation.report(latitude, longitude)) return;
      await this.documents.merge(agentPositionPath(await this.readUid()), { latitude, longitude });
    });
    bus.on('delivery:getLatestLatLngOfDeliveryAgent', agentId =>
      this.getLatestLatLngOfDeliveryAgent(agentId),
    );
    bus.on('delivery:stopLatestLatLngOfDeliveryAgent', () => this.positionSubscription?.stop());
    bus.on('auth:signedOut', () => this.positionSubscription?.stop());
  }

  async getOrderCustomLabels(): Promise<readonly string[]> {
    return (await this.documents.read('ordersMetaData/customLabel'))?.labels ?? [];
  }

  /** Returns the newest orders of all agents. */
  getOrdersByLabel(label: string, limit: number): Promise<WithId<Order>[]> {
    const where = [['label', '==', label]] as const;
    return this.documents.list('orders', { where, ...newestFirst('createdAt'), limit });
  }

  /** Returns null if no order has this number, and undefined if the read fails. */
  getOrderByOrderId(orderId: number): Promise<WithId<Order> | null | undefined> {
    return this.errors.guard('delivery-service:getOrderByOrderId', async () => {
      const [order] = await this.documents.list('orders', { where: [['orderId', '==', orderId]], limit: 1 });
      return order ?? null;
    });
  }

  /** Takes the order's document id, and returns whether the assignment is now rejected. */
  rejectOrderByDeliveryAgent(id: string): Promise<boolean> {
    return this.errors.succeeds('delivery-service:rejectOrderByDeliveryAgent', () =>
      this.functions.call('delivery-rejectOrder', { id }),
    );
  }

  /** Geocodes an address. Returns undefined if the lookup fails. */
  getLatLngFromAddress(
    address: Partial<Pick<Address, 'address' | 'city' | 'state' | 'pincode'>>,
  ): Promise<GeocodingResponse | undefined> {
    return this.errors.guard('delivery-service:getLatLngFromAddress', () =>
      this.functions.call('location-getLatLngFromAddress', address),
    );
  }

  /** Reverse geocodes a point. Returns undefined if the lookup fails. */
  getAddressFromLatLng(point: LatLng): Promise<GeocodingResponse | undefined> {
    return this.errors.guard('delivery-service:getAddressFromLatLng', () =>
      this.functions.call('location-getAddressFromLatLng', point),
    );
  }

  /** The stored id is available before the session has been restored at start-up. */
  private async readUid(): Promise<string> {
    return (await this.store.get('uid')) ?? '';
  }

  private async startDelivery(orderId: number, address: Address): Promise<LatLng> {
    const { lat, lng } = address;
    const destination = lat && lng !== null ? { lat, lng } : await this.locateAddress(orderId, address);
    await this.markInProgress(orderId, destination);
    this.bus.publish('delivery:startDeliverySuccess', orderId, destination);
    return destination;
  }

  /** Geocodes the order's address. Publishes the reason if it cannot be located. */
  private async locateAddress(orderId: number, address: Address): Promise<LatLng> {
    const { status, results } = await this.functions.call('location-getLatLng', {
      deliveryAddress: formatAddress(address),
      orderId,
    });
    if (status === 'OK' && results[0]) return results[0].geometry.location;
    const labels = this.labelService.labels.DELIVERY_SERVICE;
    this.bus.publish(
      'delivery:startDeliveryUnsuccessful',
      status === 'ZERO_RESULTS'
        ? labels.delivery_address_not_existed
        : labels.fetching_address_location_error_msg,
    );
    throw new Error(`The address of order ${orderId} was not located: ${status}`);
  }

  private async markInProgress(orderId: number, deliveryLatLng: LatLng): Promise<void> {
    const request = { orderId, deliveryLatLng };
    const { success } = await this.functions.call('delivery-startDelivery', request);
    if (!success) throw new ApiError('conflict');
  }

  private getLatestLatLngOfDeliveryAgent(agentId: string): Promise<void> {
    this.positionSubscription?.stop();
    const query: QueryOn<'agentPositions'> = { where: [['$id', '==', agentId]] };
    const list = this.documents.watchWithFirstResult('agentPositions', query, ([position]) => {
      if (position?.latitude !== undefined && position.longitude !== undefined)
        this.bus.publish(
          'delivery:publishLatestLatLngOfDeliveryAgent',
          position.latitude,
          position.longitude,
          position.reportedAt,
        );
      else this.bus.publish('delivery:noLatLngOfDeliveryAgent', position ? 'waiting' : 'ended');
    });
    this.positionSubscription = list;
    return list.firstResult;
  }
}
