import { deviceBlocked } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { Outbox } from '../sandbox/outbox.ts';
import { Scenario } from '../sandbox/scenario.ts';
import type { SendSms } from './sms-service.ts';

/** Prints text messages where the shop was started, since no phone will show them. */
export function createFakeSms(outbox: Outbox) {
  const rehearsal = new Scenario('Text messages', ['delivered', 'not delivered', 'phone blocked']);
  const sendText: SendSms = async (phoneNo, text) => {
    if (rehearsal.current === 'phone blocked') throw new ApiError('too-many', deviceBlocked);
    if (rehearsal.current === 'not delivered')
      throw new ApiError('unavailable', 'The text message was not delivered');
    outbox.put({ kind: 'text message', to: phoneNo, text });
    console.log(`Text message to ${phoneNo}: ${text}`);
  };
  return { sendText, rehearsal };
}
