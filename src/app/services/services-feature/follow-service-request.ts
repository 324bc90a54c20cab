import { inject, signal, type Signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { ServiceRequest } from '#domain/service/service-request';
import { Documents } from '#app/platform/cloud/documents';
import { watchWhileShown } from '#app/platform/cloud/watch-while-shown';

/**
 * Returns a service request as the previous page has passed it, and its stored state from then on, while the page is shown.
 * Call it in a field initializer.
 */
export function followServiceRequest(
  passed: WithId<ServiceRequest> | undefined,
): Signal<WithId<ServiceRequest> | undefined> {
  const request = signal(passed);
  const documents = inject(Documents);
  if (passed)
    watchWhileShown(() =>
      documents.watchOne(`serviceRequests/${passed.id}`, stored => stored && request.set(stored)),
    );
  return request;
}
