import { signal } from '@angular/core';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { openScreen } from '../../testing/open-screen.ts';
import DeliveryLabelsPage from './delivery-labels.page.ts';

it.each([
  [false, 'DELIVERY_LABELS.no_labels'],
  [true, 'SHARED.offline'],
])('tells an empty label list from a missing connection (offline: %s)', async (isOffline, message) => {
  const { find } = await openScreen(DeliveryLabelsPage, {
    providers: [
      { provide: Connectivity, useValue: { isOffline: signal(isOffline), onReconnect: vi.fn() } },
      { provide: DeliveryService, useValue: { getOrderCustomLabels: async () => [] } },
    ],
  });
  expect(find('app-empty-state').textContent).toContain(message);
});
