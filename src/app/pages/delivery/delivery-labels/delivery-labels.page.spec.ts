import { DeliveryService } from '#app/services/delivery/delivery.service';
import { openScreen } from '../../testing/open-screen.ts';
import DeliveryLabelsPage from './delivery-labels.page.ts';

it.each([
  ['no labels', async () => [], 'DELIVERY_LABELS.no_labels'],
  ['a failed request', () => Promise.reject(new Error('failed')), 'SHARED.some_issue_msg'],
])('tells an empty list from a failed one: %s', async (_, getOrderCustomLabels, message) => {
  const { find } = await openScreen(DeliveryLabelsPage, {
    providers: [{ provide: DeliveryService, useValue: { getOrderCustomLabels } }],
  });
  expect(find('app-empty-state').textContent).toContain(message);
});
