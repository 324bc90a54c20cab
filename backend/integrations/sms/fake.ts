import { logger } from '#backend/lib/logger';
import { DEVICE_BLOCKED_MESSAGE } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { Outbox } from '../sandbox/outbox.ts';
import { Scenario } from '../sandbox/scenario.ts';
import type { SendSms } from './sms-service.ts';

/** A fake SMS sender that writes messages to the outbox and the console instead of sending them. */
export function createFakeSms(outbox: Outbox) {
  const scenario = new Scenario('Text messages', ['delivered', 'not delivered', 'phone blocked']);
  const sendSms: SendSms = async (phoneNo, text) => {
    if (scenario.current === 'phone blocked') throw new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);
    if (scenario.current === 'not delivered')
      throw new ApiError('unavailable', 'The text message was not delivered');
    outbox.add({ kind: 'text message', to: phoneNo, text });
    logger.info(`Text message to ${phoneNo}: ${text}`);
  };
  return { sendSms, scenario };
}
