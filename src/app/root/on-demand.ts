import { inject, Injector, Service } from '@angular/core';
import type { Topic } from '#app/bus/bus';
import { serviceBus } from '#app/bus/service-bus';
import { importModule } from '#app/platform/import-module';

/** Requests that no screen sends at present. The first one loads the services that handle them. */
export const onDemandRequests = [
  'brands:getBrandsBanner',
  'price-req:requestForQuote',
  'product:getCategoriesBanner',
  'product:getSubCategoriesBanner',
  'search-engine:searchProduct',
  'search-engine:searchProductForAdminProducts',
  'search-engine:searchProductForBestSellers',
  'search-engine:searchProductForCouponCodes',
  'user:cancelOrder',
  'user:deletePrdouctFromChatAndOrders',
  'user:getAddressFromLatLng',
  'user:getVacationsDetails',
  'user:setActiveVacation',
  'user:setPaymentModeOfOrderByUser',
] as const satisfies readonly Topic[];

/** Keeps services that are not needed at present out of the initial bundle. */
@Service()
export class OnDemandServices {
  private readonly bus = serviceBus('on-demand-services');
  private readonly injector = inject(Injector);
  private isStarted = false;

  initializeSubscriptions(): void {
    const { bus } = this;
    for (const topic of onDemandRequests)
      bus.on(topic, async (...request) => {
        await this.start();
        const outcome = await bus.request(topic, ...request);
        return outcome.succeeded ? outcome.result : outcome;
      });
  }

  private async start(): Promise<void> {
    const { onDemandServices } = await importModule(() => import('./on-demand-services.ts'));
    if (this.isStarted) return;
    this.isStarted = true;
    this.bus.stopListening();
    for (const service of onDemandServices) this.injector.get(service).initializeSubscriptions();
  }
}
