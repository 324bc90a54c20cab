import type { Outbox } from '../sandbox/outbox.ts';
import { Scenario } from '../sandbox/scenario.ts';
import type { SendPush } from './push-service.ts';

export function createFakePush(outbox: Outbox) {
  const scenario = new Scenario('Push', ['delivered', 'device gone']);
  const sendPush: SendPush = async (token, { title, body, link }) => {
    if (scenario.current === 'device gone') return 'gone';
    outbox.add({ kind: 'push', to: token, title, text: body, ...(link && { link }) });
    return 'delivered';
  };
  return { sendPush, scenario };
}
