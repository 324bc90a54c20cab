import type { ChatThread } from '#domain/chat/chat-thread';
import type { WithId } from '#domain/cloud/values';
import { openScreen } from '#app/pages/testing/open-screen';
import AdminHomePage from './admin-home.page.ts';

const threadOf = (name: string) => ({ id: name, name, lastMessageAt: new Date() }) as WithId<ChatThread>;

it('says that a search found no chat only once all chats are loaded', async () => {
  const { emit, find, page, type } = await openScreen(AdminHomePage);
  await emit('chat:publishLastMsgs', [threadOf('Asha')]);
  await type('ion-searchbar', 'Zoe');
  expect(page.textContent).not.toContain('no_data_to_show');
  expect(find('app-resource-list > ion-spinner')).not.toBeNull();
  await emit('chat:msgsForAdminHomeLimitReached');
  expect(page.textContent).toContain('no_data_to_show');
});
