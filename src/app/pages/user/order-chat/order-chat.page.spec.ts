import { TestBed } from '@angular/core/testing';
import { Connectivity } from '#app/platform/cloud/connectivity';
import type { MessageEntry } from '#app/services/chat/chat.topics';
import { OrderMessages } from '#app/services/chat/order-messages';
import { openScreen } from '#app/pages/testing/open-screen';
import OrderChatPage from './order-chat.page.ts';

it('leaves messages unread that arrive while the app is in the background', async () => {
  const markRead = vi.fn<OrderMessages['markRead']>();
  let update!: (messages: readonly MessageEntry[]) => void;
  const getOrderMessages: OrderMessages['getOrderMessages'] = (_, onUpdate) => {
    update = onUpdate;
    return { stop: () => {} };
  };
  await openScreen(OrderChatPage, {
    inputs: { orderDocId: 'o1', orderId: 1, userId: 'asha' },
    providers: [{ provide: OrderMessages, useValue: { getOrderMessages, markRead } }],
  });
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  const message = { type: 'txt', author: 'admin', message: 'At the door', createdAt: new Date() } as const;
  update([{ id: 'm1', msgData: { ...message, isRead: false, published: true } }]);
  expect(markRead).not.toHaveBeenCalled();

  isHidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(markRead).toHaveBeenCalledExactlyOnceWith('o1', 'user');
});

it('offers to load the thread again when it does not arrive', async () => {
  const getOrderMessages = vi.fn(() => ({ stop: () => {} }));
  const { press, settled } = await openScreen(OrderChatPage, {
    inputs: { orderDocId: 'o1', orderId: 1, userId: 'asha' },
    providers: [{ provide: OrderMessages, useValue: { getOrderMessages } }],
  });
  TestBed.inject(Connectivity).isOffline.set(true);
  await settled();
  await press('app-message-list ion-button');
  expect(getOrderMessages).toHaveBeenCalledTimes(2);
});
