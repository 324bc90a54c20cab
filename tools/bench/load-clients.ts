import { WebSocket } from 'ws';
import type { LiveUpdate } from '#domain/cloud/protocol';

/*
 * Child process with many clients that watch one document. Arguments: the server URL and the number of clients.
 * Sends 'ready' to the parent, then after each change the delay of the update at every client.
 */
const [, , address, listeners] = process.argv;
const sentAt = (text: string) =>
  (Object.values((JSON.parse(text) as LiveUpdate).docs)[0] as { sentAt: number })?.sentAt;
const now = () => performance.timeOrigin + performance.now();
let delays: number[] = [];
let count = 0;

/** Each at a network address of its own, like the visitors of a shop. */
async function listen(): Promise<void> {
  const headers = { 'X-Forwarded-For': `10.0.${count >> 8}.${count++ & 255}` };
  const socket = new WebSocket(address!, { headers });
  await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject));
  const query = { where: [['$id', '==', 'watched']] };
  socket.send(JSON.stringify({ id: 1, do: 'watch', collection: 'products', query }));
  await new Promise<void>(resolve => {
    socket.on('message', (data: Buffer) => {
      const text = data.toString();
      if (!text.startsWith('{"live"')) return;
      if (text.includes('"whole"')) return resolve();
      delays.push(now() - sentAt(text));
      if (delays.length < Number(listeners)) return;
      process.send!(delays);
      delays = [];
    });
  });
}

for (let open = 0; open < Number(listeners); open += 100)
  await Promise.all(Array.from({ length: Math.min(100, Number(listeners) - open) }, listen));
process.send!('ready');
