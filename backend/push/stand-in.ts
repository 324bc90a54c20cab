import type { Outbox } from '../outbox/outbox.ts';
import { Rehearsal } from '../outbox/rehearsal.ts';
import type { Deliver } from './push.ts';

export function pushIntoOutbox(outbox: Outbox) {
  const rehearsal = new Rehearsal('Push', ['delivered', 'device gone']);
  const deliver: Deliver = async (token, { title, body }) => {
    if (rehearsal.now === 'device gone') return 'gone';
    outbox.put({ kind: 'push', to: token, title, text: body });
    return 'delivered';
  };
  return { deliver, rehearsal };
}
