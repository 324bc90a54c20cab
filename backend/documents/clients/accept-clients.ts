import type { Server } from 'node:http';
import { WebSocketServer, type WebSocket } from 'ws';
import { addresses, largestMessage } from '#domain/cloud/protocol';
import { addressOf } from '../../web/who-asks.ts';
import { requestIn } from './check-request.ts';
import { Connection, type Shop } from './connection.ts';
import { Line } from './line.ts';
import { boundUnfinished } from './unfinished-messages.ts';

/** A phone that has left its network says nothing of it. */
const timeBetweenPings = 30_000;

interface Settings {
  behindProxy: boolean;
  /** For a client that does not take what is sent to it. */
  patience?: number;
  /** In bytes, for messages of all clients that have only partly arrived. */
  room?: number;
}

/** Opens the shop's documents to the app, over WebSockets; returns how to end them all. */
export function acceptClients(
  server: Server,
  shop: Shop,
  { behindProxy, patience = 15_000, room = 256 * 1024 * 1024 }: Settings,
): () => void {
  const sockets = new WebSocketServer({
    server,
    path: addresses.socket,
    maxPayload: largestMessage,
    // Without memory of what went before: thousands of connections would hold it for nothing.
    perMessageDeflate: {
      threshold: 1024,
      serverNoContextTakeover: true,
      clientNoContextTakeover: true,
      zlibDeflateOptions: { level: 3 },
    },
  });
  sockets.on('error', () => {}); // the server's own, which it reports itself
  const silent = new WeakSet<WebSocket>();

  sockets.on('connection', (socket, request) => {
    const connection = new Connection(
      addressOf(request, behindProxy),
      new Line(socket, request.socket, patience),
      shop,
    );
    let unanswered = 0;
    socket.on('message', async data => {
      const text = data.toString();
      const asked = requestIn(text);
      if (!asked) return socket.close(1007, 'This is not a request');
      // Who asks faster than is answered waits in the network, not in our memory.
      unanswered += text.length + 1000;
      if (unanswered > largestMessage) socket.pause();
      await connection.hear(asked);
      unanswered -= text.length + 1000;
      if (socket.isPaused && unanswered < largestMessage / 2) socket.resume();
    });
    socket.on('pong', () => silent.delete(socket));
    socket.on('error', () => {}); // 'close' follows
    socket.on('close', () => connection.close());
  });

  const pings = setInterval(() => {
    for (const socket of sockets.clients) {
      if (silent.has(socket)) socket.terminate();
      silent.add(socket);
      socket.ping();
    }
  }, timeBetweenPings);

  const looks = setInterval(() => boundUnfinished(sockets.clients, room), 250);

  return () => {
    clearInterval(pings);
    clearInterval(looks);
    for (const socket of sockets.clients) socket.close(1001, 'The shop starts anew');
    sockets.close();
  };
}
