import { inject, Service } from '@angular/core';
import type { GeocodingAnswer, Position } from '#domain/places/geocoding';
import { Functions } from '../../platform/cloud/functions.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';

@Service()
export class DeliveryService {
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  /** Undefined when the look-up fails. */
  getAddressFromLatLng(point: Position): Promise<GeocodingAnswer | undefined> {
    return this.errors.guard('delivery-service:getAddressFromLatLng', () =>
      this.functions.call<GeocodingAnswer>('location-getAddressFromLatLng', point),
    );
  }
}
