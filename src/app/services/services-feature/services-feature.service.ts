import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Service as ShopService } from '#domain/service/service';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedProducts } from '../shared/shared-products.ts';
import { CurrentUser } from '../user/current-user.ts';
import type { RequestDraft } from './services-feature.topics.ts';

/** The shop's services and the requests for them. The server posts the chat notes about a request. */
@Service()
export class ServicesFeatureService {
  private readonly bus = serviceBus('services-feature-service');
  private readonly currentUser = inject(CurrentUser);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly products = inject(SharedProducts);
  private readonly store = inject(LocalStore);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('services-feature:getAllServicesForHome', async () =>
      bus.publish('services-feature:publishAllServicesForHome', await this.getAllServicesForHome()),
    );
    bus.on('services-feature:getUserRequests', () => this.getUserRequests());
    bus.on('services-feature:submitResponse', (request, images) => this.submitResponse(request, images));
    bus.onFailure('services-feature:submitResponse', () =>
      bus.publish('services-feature:submitResponseFailure'),
    );
    bus.on('services-feature:completeRequest', id => this.completeRequest(id));
  }

  /** Returns the services of the user's region, or all of them if there is no region. None while the feature is off. */
  async getAllServicesForHome(): Promise<WithId<ShopService>[]> {
    if (!(await isFeatureOn('services', this.documents))) return [];
    const { regionId } = await this.products.checkRegionIdForApi();
    return this.documents.list('services', {
      where: regionId ? [['regionId', 'has', regionId]] : [],
      ...newestFirst('createdAt'),
    });
  }

  /** Resolves to null if the service is no longer offered, and to undefined if the request fails. */
  getService(id: string): Promise<WithId<ShopService> | null | undefined> {
    return this.errors.guard('services-feature-service:getService', async () => {
      const isOffered = await isFeatureOn('services', this.documents);
      return (isOffered && (await this.documents.read(`services/${id}`))) || null;
    });
  }

  private async getUserRequests(): Promise<void> {
    const requests = await this.documents.list('serviceRequests', {
      where: [['userId', '==', (await this.store.get('uid')) ?? '']],
      ...newestFirst('responseAt'),
    });
    const sent = requests.filter(({ status }) => status !== 'Uploading');
    this.bus.publish('services-feature:publishUserRequests', sent);
  }

  private async submitResponse(draft: RequestDraft, images: readonly { url: string }[]): Promise<void> {
    await this.saveRequest(draft, images);
    this.bus.publish('services-feature:submitResponseSuccess');
    this.bus.publish('services-feature:getUserRequests');
  }

  /**
   * Staff see the request only with all its images. Skips what an earlier attempt has stored, so that a retry adds
   * neither a second request nor an image twice.
   */
  private async saveRequest({ id, ...draft }: RequestDraft, images: readonly { url: string }[]) {
    const path = `serviceRequests/${id}` as const;
    const stored = await this.documents.read(path);
    const status = stored?.status ?? (images.length ? 'Uploading' : 'Pending');
    const { uid: userId, name: userName, phoneNo: userPhone } = this.currentUser;
    if (!stored) await this.documents.set(path, { ...draft, status, userId, userName, userPhone });
    for (const { url } of images.slice(stored?.attachments?.length))
      await this.files.upload(`${path}/images/${Date.now()}.png`, url);
    if (status === 'Uploading') await this.documents.update(path, { status: 'Pending' });
  }

  private async completeRequest(id: string): Promise<void> {
    await this.documents.update(`serviceRequests/${id}`, { status: 'Completed' });
    this.bus.publish('services-feature:completeRequestSuccess');
  }
}
