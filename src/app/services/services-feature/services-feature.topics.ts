import type { Update } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';
import type { StoredImage } from '#domain/product/image';
import type { Service } from '#domain/service/service';
import type { ServiceRequest, ServiceRequestStatus } from '#domain/service/service-request';
import type { FeatureSwitch } from '#domain/settings/feature-switch';

/** A request as the form fills it in. Submitting the same `id` again resumes an interrupted submission. */
export type RequestDraft = WithId<Omit<ServiceRequest, 'userId' | 'userName' | 'userPhone'>>;

/** All lists are newest first. */
export interface ServicesFeatureTopics {
  /** The services of the user's region. */
  'services-feature:getAllServicesForHome': [];
  'services-feature:publishAllServicesForHome': [services: WithId<Service>[]];
  'services-feature:getUserRequests': [];
  'services-feature:publishUserRequests': [requests: WithId<ServiceRequest>[]];
  /** The images are data URLs. The response follows their upload. */
  'services-feature:submitResponse': [request: RequestDraft, images: readonly { url: string }[]];
  'services-feature:submitResponseSuccess': [];
  'services-feature:submitResponseFailure': [];
  'services-feature:completeRequest': [requestId: string];
  'services-feature:completeRequestSuccess': [];

  // Staff only.
  'services-feature:getAllServices': [];
  'services-feature:publishAllServices': [services: WithId<Service>[]];
  'services-feature:getServicesActiveStatus': [];
  'services-feature:publishServicesActiveStatus': [status: FeatureSwitch];
  'services-feature:changeServiceStatus': [isActive: boolean];
  'services-feature:statusChangeSuccess': [];
  /**
   * Writes the given fields only. A service with `createdAt` is new. `banner` holds a data URL for a new image and is
   * empty to remove the image; undefined keeps the current one.
   */
  'services-feature:saveService': [
    service: Omit<Update<`services/${string}`>, 'banner'>,
    banner: Partial<StoredImage> | undefined,
    serviceId: string,
  ];
  'services-feature:saveServiceSuccess': [];
  'services-feature:deleteService': [serviceId: string];
  'services-feature:deleteServiceSuccess': [];
  'services-feature:getAllRequests': [status: ServiceRequestStatus, limit: number];
  'services-feature:publishAllRequests': [requests: WithId<ServiceRequest>[], status: ServiceRequestStatus];
}
