import { inject, Service } from '@angular/core';
import type { MultiRegionSettings } from '#domain/region/region';
import { Documents } from '../../platform/cloud/documents.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';

/** The parts into which the shop divides its area. */
@Service()
export class MultiRegionService {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);

  /** Undefined when the shop has no regions, or when nobody could be asked. */
  readStatus(): Promise<MultiRegionSettings | undefined> {
    return this.errors.guard('multi-region-service:getActiveStatus', () =>
      this.documents.read<MultiRegionSettings>('features/multiRegion'),
    );
  }
}
