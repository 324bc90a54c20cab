import { WidgetsService } from '#app/services/widgets/widgets.service';
import { openScreen } from '../../testing/open-screen.ts';
import TaggedItemsPage from './tagged-items.page.ts';

it('does not say that a link leads to nothing if its items could not be read', async () => {
  let answer = (_: []) => {};
  const getMultipleTaggedItems = vi
    .fn()
    .mockRejectedValueOnce(new Error('failed'))
    .mockReturnValueOnce(new Promise(resolve => (answer = resolve)));
  const { find, settled } = await openScreen(TaggedItemsPage, {
    providers: [{ provide: WidgetsService, useValue: { getMultipleTaggedItems } }],
  });
  expect(find('app-empty-state').textContent).toContain('SHARED.some_issue_msg');
  find('app-loading-state ion-button').click();
  await vi.waitFor(() => expect(find('ion-spinner')).not.toBeNull());
  answer([]);
  await settled();
  expect(find('app-empty-state').textContent).toContain('SHARED.no_data_to_show');
});
