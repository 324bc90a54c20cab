import type { Server } from 'node:http';
import { WebSocketServer, type WebSocket } from 'ws';
import { endpoints, MAX_MESSAGE_BYTES } from '#domain/cloud/protocol';
import { getClientIp } from '#backend/http/client-ip';
import { parseRequest } from './parse-request.ts';
import { Connection, type ConnectionDeps } from './connection.ts';
import { ClientSocket } from './client-socket.ts';
import { enforceReceiveBufferLimit } from './receive-buffer-limit.ts';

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
export function startWebSocketServer(
  server: Server,
  shop: ConnectionDeps,
  { behindProxy, patience = 15_000, room = 256 * 1024 * 1024 }: Settings,
): () => void {
  const sockets = new WebSocketServer({
    server,
    path: endpoints.socket,
    maxPayload: MAX_MESSAGE_BYTES,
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
      getClientIp(request, behindProxy),
      new ClientSocket(socket, request.socket, patience),
      shop,
    );
    let unanswered = 0;
    socket.on('message', async data => {
      const text = data.toString();
      const asked = parseRequest(text);
      if (!asked) return socket.close(1007, 'This is not a request');
      // Who asks faster than is answered waits in the network, not in our memory.
      unanswered += text.length + 1000;
      if (unanswered > MAX_MESSAGE_BYTES) socket.pause();
      await connection.handleRequest(asked);
      unanswered -= text.length + 1000;
      if (socket.isPaused && unanswered < MAX_MESSAGE_BYTES / 2) socket.resume();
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

  const looks = setInterval(() => enforceReceiveBufferLimit(sockets.clients, room), 250);

  return () => {
    clearInterval(pings);
    clearInterval(looks);
    for (const socket of sockets.clients) socket.close(1001, 'The shop starts anew');
    sockets.close();
  };
}
