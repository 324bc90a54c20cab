import { inject, Service } from '@angular/core';
import type { Update } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import { isPendingUpload } from '#domain/product/picked-image';
import type { ServiceRequestStatus } from '#domain/service/service-request';
import { readSettings } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { ResumableSaves } from '../shared/resumable-saves.ts';

const SWITCH_PATH = 'features/services';

/** The staff side of services: editing them, the feature's switch, and the list of all requests. */
@Service()
export class ServiceAdministration {
  private readonly bus = serviceBus('services-feature-service');
  private readonly documents = inject(Documents);
  private readonly saves = inject(ResumableSaves);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('services-feature:getAllServices', () => this.getAllServices());
    bus.on('services-feature:getServicesActiveStatus', () => this.getServicesActiveStatus());
    bus.on('services-feature:changeServiceStatus', isActive => this.changeServiceStatus(isActive));
    bus.on('services-feature:saveService', (...args) => this.saveService(...args));
    bus.on('services-feature:deleteService', id => this.deleteService(id));
    bus.on('services-feature:getAllRequests', (status, limit) => this.getAllRequests(status, limit));
  }

  private async getAllServices(): Promise<void> {
    const services = await this.documents.list('services', newestFirst('createdAt'));
    this.bus.publish('services-feature:publishAllServices', services);
  }

  private async getServicesActiveStatus(): Promise<void> {
    const status = await readSettings(this.documents, SWITCH_PATH);
    this.bus.publish('services-feature:publishServicesActiveStatus', status);
  }

  private async changeServiceStatus(isActive: boolean): Promise<void> {
    await this.documents.merge(SWITCH_PATH, { isActive });
    this.bus.publish('services-feature:statusChangeSuccess');
    this.bus.publish('services-feature:getAllServicesForHome');
  }

  /** The stored banner is kept until the new one is uploaded. The server writes the URLs of the new one. */
  private async saveService(
    ...[service, banner, serviceId]: Topics['services-feature:saveService']
  ): Promise<void> {
    const path = `services/${serviceId}` as const;
    const newImage = isPendingUpload(banner?.url) ? banner?.url : undefined;
    await this.saves.run(path, async save => {
      const fields: Update<typeof path> = { ...service, banner: newImage ? undefined : banner };
      await (service.createdAt ? save.create(fields, { banner: {} }) : save.update(fields));
      if (newImage) await save.upload(`${path}/banner`, newImage);
    });
    this.bus.publish('services-feature:saveServiceSuccess');
    this.bus.publish('services-feature:getAllServices');
  }

  private async deleteService(id: string): Promise<void> {
    await this.documents.delete(`services/${id}`);
    this.bus.publish('services-feature:getAllServices');
    this.bus.publish('services-feature:deleteServiceSuccess');
  }

  private async getAllRequests(status: ServiceRequestStatus, limit: number): Promise<void> {
    const requests = await this.documents.list('serviceRequests', {
      where: [['status', '==', status]],
      ...newestFirst('responseAt'),
      limit,
    });
    this.bus.publish('services-feature:publishAllRequests', requests, status);
  }
}
