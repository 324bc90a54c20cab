import { WebSocket } from 'ws';
import type { ServerResponse, LiveUpdate, ServerEvent, ClientRequest } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire } from '#domain/cloud/values';

type WithoutId<R> = R extends unknown ? Omit<R, 'id'> : never;

/** A WebSocket client that uses the same protocol as the app. */
export class TestClient {
  readonly socket: WebSocket;
  readonly events: ServerEvent[] = [];
  /** Resolves with the close code when the connection ends. */
  readonly closed: Promise<number>;
  private readonly pendingRequests = new Map<number, (response: ServerResponse) => void>();
  private readonly subscriptions = new Map<number, (listener: LiveUpdate) => void>();
  private lastId = 0;

  /** `device`: the token of a device from which somebody has signed in. */
  static async open(
    url: string,
    headers?: Readonly<Record<string, string>>,
    device?: string,
  ): Promise<TestClient> {
    const client = new TestClient(url, headers, device);
    await new Promise((resolve, reject) => client.socket.on('open', resolve).on('error', reject));
    return client;
  }

  private constructor(url: string, headers?: Readonly<Record<string, string>>, device?: string) {
    this.socket = new WebSocket(url, device, { headers });
    this.socket.on('message', (data: Buffer) =>
      this.handleMessage(fromWire(JSON.parse(data.toString())) as ServerResponse | ServerEvent),
    );
    this.closed = new Promise(resolve => this.socket.on('close', resolve));
  }

  async request<T = unknown>(request: WithoutId<ClientRequest>): Promise<T> {
    const id = ++this.lastId;
    const responded = new Promise<ServerResponse>(resolve => this.pendingRequests.set(id, resolve));
    this.socket.send(JSON.stringify(toWire({ ...request, id })));
    const response = await responded;
    if ('error' in response) throw new ApiError(response.error, response.message);
    return response.ok as T;
  }

  /** Calls the listener with the full result after every change. Returns the subscription id. */
  async watch<T>(
    collection: string,
    query: Query,
    listener: (rows: (T & { id: string })[]) => void,
  ): Promise<number> {
    const subscriptionId = this.lastId + 1;
    let ids: readonly string[] = [];
    let docs: LiveUpdate['docs'] = {};
    this.subscriptions.set(subscriptionId, change => {
      ids = change.ids ?? ids;
      docs = change.whole ? change.docs : { ...docs, ...change.docs };
      listener(ids.map(id => ({ ...(docs[id] as T), id })));
    });
    return this.request<number>({ do: 'watch', collection, query });
  }

  write(path: string, data: object): Promise<unknown> {
    return this.request({
      do: 'write',
      writeId: crypto.randomUUID(),
      writes: [{ kind: 'merge', path, data }],
    });
  }

  private handleMessage(message: ServerResponse | ServerEvent): void {
    if ('live' in message) this.subscriptions.get(message.live)?.(message);
    else if ('id' in message) this.pendingRequests.get(message.id)?.(message);
    else this.events.push(message);
  }
}
