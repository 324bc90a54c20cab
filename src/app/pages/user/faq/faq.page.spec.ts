import { Documents } from '#app/platform/cloud/documents';
import { openScreen } from '../../testing/open-screen.ts';
import FaqPage from './faq.page.ts';

it('does not say that there are no questions if they could not be read, and reads them again', async () => {
  sessionStorage.clear();
  const faq = [{ quest: 'Where do you deliver?', ans: 'All over Kochi' }];
  const read = vi.fn().mockRejectedValueOnce(new Error('failed')).mockResolvedValue({ faq });
  const { page, press } = await openScreen(FaqPage, {
    providers: [{ provide: Documents, useValue: { read } }],
  });
  expect(page.textContent).toContain('SHARED.some_issue_msg');
  await press('app-loading-state ion-button');
  expect(page.textContent).toContain('Where do you deliver?');
});
