import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { WebSocketServer, type WebSocket } from 'ws';
import { endpoints, MAX_MESSAGE_BYTES, TRY_AGAIN_LATER } from '#domain/cloud/protocol';
import { getClientIp, isAllowedOrigin, toAllocation } from '#backend/http/client-ip';
import { logRepeatableEvent } from '#backend/lib/logger';
import { Connection, type ConnectionDeps } from './connection.ts';
import { ClientSocket } from './client-socket.ts';
import {
  compressInTurn,
  decompressInTurn,
  enforceAddressLimit,
  enforceLiveQueryLimit,
  enforceReceiveBufferLimit,
  getPartialMessageBytes,
  limitMessageSize,
} from './buffer-limits.ts';

/** Pings detect clients that lost their network without closing the connection. */
const PING_INTERVAL_MS = 30_000;

/** How long a client has to agree that its connection is closed. */
const CLOSE_TIMEOUT_MS = 1000;

/** Estimated memory of a queued request beyond its text, so that a flood of tiny requests also counts. */
const REQUEST_OVERHEAD_BYTES = 1000;

/** Estimated memory of an HTTP request and its connection. It also limits how many requests an address can keep open. */
const HTTP_REQUEST_OVERHEAD_BYTES = 20_000;

/** Estimated memory of what has arrived of a body. In a chunked one, each byte can be a chunk, which takes 100 more. */
const estimateUnreadBytes = ({ headers, readableLength }: IncomingMessage) =>
  headers['transfer-encoding'] ? 100 * readableLength : readableLength;

/** Limit on the requests and responses that the server holds for all addresses together. */
const MAX_BUFFER_BYTES = 400 * 1024 * 1024;

/** Guests cannot write. Their largest request is the price of a cart. */
const MAX_GUEST_MESSAGE_BYTES = 1024 * 1024;
const MAX_GUEST_BACKLOG_BYTES = 64 * 1024;

export interface WebSocketServerOptions {
  behindProxy: boolean;
  /** The shop's public URL, whose pages may connect even if a proxy replaces the Host header. */
  publicUrl?: string;
  /** Many phones can share one address. With more connections, each new one closes the oldest guest's. */
  maxConnectionsPerIp?: number;
  /** How long a client may leave pending data unread before it is disconnected. */
  sendTimeoutMs?: number;
  /** Limit on the partly received messages of all clients together. */
  maxReceiveBufferBytes?: number;
  /** Limit on the requests and responses that the server holds for one IP address. */
  maxBufferBytesPerIp?: number;
}

/** Serves the WebSocket API on `server`. Returns a function that closes all connections. */
export function startWebSocketServer(
  server: Server,
  deps: ConnectionDeps,
  options: WebSocketServerOptions,
): () => void {
  const { behindProxy, publicUrl, maxConnectionsPerIp = Infinity } = options;
  const { sendTimeoutMs = 15_000, maxReceiveBufferBytes = 256 * 1024 * 1024 } = options;
  const { maxBufferBytesPerIp = 100 * 1024 * 1024 } = options;
  const sockets = new WebSocketServer({
    server,
    path: endpoints.socket,
    maxPayload: MAX_MESSAGE_BYTES,
    // One message of each client per turn of the event loop, so that a flood from one does not delay the others.
    allowSynchronousEvents: false,
    verifyClient: ({ req }, done) => done(isAllowedOrigin(req, publicUrl), 403),
    // No context takeover: thousands of connections would each keep a compression window for little gain.
    perMessageDeflate: {
      threshold: 1024,
      serverNoContextTakeover: true,
      clientNoContextTakeover: true,
      zlibDeflateOptions: { level: 3 },
    },
  });
  sockets.on('error', () => {}); // forwarded from the HTTP server, which reports them itself
  const awaitingPong = new WeakSet<WebSocket>();
  const connections = new WeakMap<WebSocket, Connection>();
  /** Open connections, the oldest first, by the last phone number of a known device, or else by IPv4 address or IPv6 allocation. */
  const neighbors = new Map<string, Set<WebSocket>>();
  /** Those that are closed, but whose last requests still wait. */
  const closedConnections = new Set<Connection>();

  /** Turning new clients away would let a stranger who holds many connections lock out everybody else at the address. */
  function closeOldestGuest(owner: string, clients: Set<WebSocket>): void {
    logRepeatableEvent('limit exceeded', { limit: 'Too many connections', owner });
    const older = [...clients].slice(0, -1);
    const oldest = older.find(client => !connections.get(client)!.uid) ?? older[0]!;
    clients.delete(oldest);
    oldest.close(TRY_AGAIN_LATER, 'Too many connections');
    setTimeout(() => oldest.terminate(), CLOSE_TIMEOUT_MS);
  }

  sockets.on('connection', (socket, request) => {
    const connection = new Connection(
      getClientIp(request, behindProxy),
      socket.protocol,
      new ClientSocket(socket, request.socket, sendTimeoutMs),
      deps,
    );
    connections.set(socket, connection);
    const owner = connection.knownNumbers[0] ?? toAllocation(connection.address);
    const clients = neighbors.get(owner) ?? new Set();
    neighbors.set(owner, clients.add(socket));
    if (clients.size > maxConnectionsPerIp) closeOldestGuest(owner, clients);
    limitMessageSize(socket, MAX_GUEST_MESSAGE_BYTES);
    // A connection that was terminated closes only after its messages have been decompressed.
    const isAbandoned = () => !connection.uid && socket.readyState !== socket.OPEN;
    decompressInTurn(socket, connection.account, isAbandoned);
    compressInTurn(socket, () => connection.account);
    const { waiting } = connection;
    let isHandling = false;
    const handleWaiting = async () => {
      isHandling = true;
      try {
        while (waiting.length) {
          const bytes = waiting[0]!.length + REQUEST_OVERHEAD_BYTES;
          await connection.handleNextMessage();
          limitMessageSize(socket, connection.uid ? MAX_MESSAGE_BYTES : MAX_GUEST_MESSAGE_BYTES);
          connection.pendingBytes = Math.max(0, connection.pendingBytes - bytes);
          if (socket.isPaused && connection.pendingBytes < MAX_GUEST_BACKLOG_BYTES / 2) socket.resume();
        }
      } finally {
        isHandling = false;
        closedConnections.delete(connection);
      }
    };
    socket.on('message', (message: Buffer) => {
      if (connection.answerHeartbeat(message)) return;
      const isGuest = !connection.uid;
      waiting.push(message);
      // Stop reading from a client that sends faster than it is served, so its backlog stays out of memory.
      connection.pendingBytes += message.length + REQUEST_OVERHEAD_BYTES;
      if (connection.pendingBytes > (isGuest ? MAX_GUEST_BACKLOG_BYTES : MAX_MESSAGE_BYTES)) socket.pause();
      if (!isHandling) handleWaiting().catch(error => connection.abort(error));
    });
    socket.on('pong', () => awaitingPong.delete(socket));
    socket.on('error', () => {}); // 'close' follows
    socket.on('close', () => {
      connection.close();
      neighbors.get(owner)?.delete(socket);
      if (!neighbors.get(owner)?.size) neighbors.delete(owner);
      if (isHandling) closedConnections.add(connection);
    });
  });

  const pingTimer = setInterval(() => {
    for (const socket of sockets.clients) {
      if (awaitingPong.has(socket)) socket.terminate();
      awaitingPong.add(socket);
      socket.ping();
    }
  }, PING_INTERVAL_MS);

  const httpResponses = new Map<ServerResponse, string>();
  server.on('request', (request, response) => {
    httpResponses.set(response, toAllocation(getClientIp(request, behindProxy)));
    response.once('close', () => httpResponses.delete(response));
  });

  const bufferCheckTimer = setInterval(() => {
    enforceReceiveBufferLimit(sockets.clients, maxReceiveBufferBytes);
    const buffers = [...sockets.clients].map(client => {
      const { address = '', bufferedBytes = 0 } = connections.get(client) ?? {};
      return { client, address, bytes: bufferedBytes + getPartialMessageBytes(client) };
    });
    const leftRequests = [...closedConnections].map(connection => ({
      client: { terminate: () => connection.discardRequests() },
      address: connection.address,
      bytes: connection.pendingBytes,
    }));
    const httpRequests = [...httpResponses].map(([response, address]) => ({
      client: { terminate: () => response.destroy() },
      address,
      bytes: estimateUnreadBytes(response.req) + response.writableLength + HTTP_REQUEST_OVERHEAD_BYTES,
    }));
    enforceAddressLimit(
      [...buffers, ...leftRequests, ...httpRequests],
      maxBufferBytesPerIp,
      MAX_BUFFER_BYTES,
    );
    enforceLiveQueryLimit([...sockets.clients].flatMap(client => connections.get(client) ?? []));
  }, 250);

  return () => {
    clearInterval(pingTimer);
    clearInterval(bufferCheckTimer);
    for (const socket of sockets.clients) {
      socket.close(1001, 'The server is restarting');
      // The close event may come only after the store has closed, too late for the connection's cleanup.
      connections.get(socket)?.close();
    }
    sockets.close();
  };
}
