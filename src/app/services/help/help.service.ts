import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';

/** Reads the tutorials for staff. */
@Service()
export class HelpService {
  private readonly bus = serviceBus('help-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    this.bus.on('help:getHelpData', () => this.getHelpData());
  }

  /** Leaves out the ids, which the screen's search would otherwise match. */
  private async getHelpData(): Promise<void> {
    const topics = await this.documents.list('help', { orderBy: ['order', 'ascending'] });
    this.bus.publish(
      'help:publishHelpData',
      topics.map(({ id: _, ...topic }) => topic),
    );
  }
}
