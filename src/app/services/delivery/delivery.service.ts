import { inject, Service } from '@angular/core';
import type { GeocodingResponse, LatLng } from '#domain/places/geocoding';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';

@Service()
export class DeliveryService {
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  /** Reverse geocodes a point. Returns undefined if the lookup fails. */
  getAddressFromLatLng(point: LatLng): Promise<GeocodingResponse | undefined> {
    return this.errors.guard('delivery-service:getAddressFromLatLng', () =>
      this.functions.call<GeocodingResponse>('location-getAddressFromLatLng', point),
    );
  }
}
