/*
 * Checks both sides of the length limit: one character too many leaves the text in the box with a
 * notice.
 */
import { MAX_MESSAGE_LENGTH } from '#domain/chat/chat-message';
import { openScreen } from '#app/pages/testing/open-screen';
import { MessageComposerComponent } from './message-composer.component.ts';

it('keeps a text that is too long to send, and says so', async () => {
  const { type, press, find, notified } = await openScreen(MessageComposerComponent);
  const box = () => find<HTMLTextAreaElement>('textarea').value;
  await type('textarea', 'x'.repeat(MAX_MESSAGE_LENGTH + 1));
  await press('.send');
  expect(notified).toHaveBeenCalledWith('ADMIN_KIT.max_length');
  expect(box()).toHaveLength(MAX_MESSAGE_LENGTH + 1);
  // Exactly the maximum length still counts as valid, so sending empties the box.
  await type('textarea', 'x'.repeat(MAX_MESSAGE_LENGTH));
  await press('.send');
  expect(box()).toBe('');
});
