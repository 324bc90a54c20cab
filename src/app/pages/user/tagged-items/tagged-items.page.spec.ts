import { WidgetsService } from '#app/services/widgets/widgets.service';
import { openScreen } from '../../testing/open-screen.ts';
import TaggedItemsPage from './tagged-items.page.ts';

it('does not say that a link leads to nothing if its items could not be read', async () => {
  const getMultipleTaggedItems = vi.fn().mockRejectedValueOnce(new Error('failed')).mockResolvedValue([]);
  const { find, press } = await openScreen(TaggedItemsPage, {
    providers: [{ provide: WidgetsService, useValue: { getMultipleTaggedItems } }],
  });
  expect(find('app-empty-state').textContent).toContain('SHARED.some_issue_msg');
  await press('app-loading-state ion-button');
  expect(find('app-empty-state').textContent).toContain('SHARED.no_data_to_show');
});
