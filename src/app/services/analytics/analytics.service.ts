import { inject, Service } from '@angular/core';
import type { AnalyticsCounters, CounterName } from '#domain/analytics/analytics-counters';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { counterTopics } from './analytics.topics.ts';

/** Reads the shop's usage counters. */
@Service()
export class AnalyticsService {
  private readonly bus = serviceBus('analytics-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    for (const { name, request, response } of counterTopics)
      this.bus.on(request, async () => this.bus.publish(response, await this.getAnalytics(name)));
  }

  getAnalytics(name: CounterName): Promise<AnalyticsCounters | undefined> {
    return this.documents.readFields(`analytics/${name}`);
  }
}
