import { deviceBlocked } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import type { Outbox } from '../outbox/outbox.ts';
import { Rehearsal } from '../outbox/rehearsal.ts';
import type { SendText } from './messages.ts';

/** Prints text messages where the shop was started, since no phone will show them. */
export function textsOnTerminal(outbox: Outbox) {
  const rehearsal = new Rehearsal('Text messages', ['delivered', 'not delivered', 'phone blocked']);
  const sendText: SendText = async (phoneNo, text) => {
    if (rehearsal.now === 'phone blocked') throw new Refused('too-many', deviceBlocked);
    if (rehearsal.now === 'not delivered')
      throw new Refused('unavailable', 'The text message was not delivered');
    outbox.put({ kind: 'text message', to: phoneNo, text });
    console.log(`Text message to ${phoneNo}: ${text}`);
  };
  return { sendText, rehearsal };
}
