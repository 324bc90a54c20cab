import type { Outbox } from '../sandbox/outbox.ts';
import { Scenario } from '../sandbox/scenario.ts';
import type { SendPush } from './push-service.ts';

export function createFakePush(outbox: Outbox) {
  const rehearsal = new Scenario('Push', ['delivered', 'device gone']);
  const deliver: SendPush = async (token, { title, body }) => {
    if (rehearsal.current === 'device gone') return 'gone';
    outbox.put({ kind: 'push', to: token, title, text: body });
    return 'delivered';
  };
  return { deliver, rehearsal };
}
