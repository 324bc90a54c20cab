import { WebSocket } from 'ws';
import type { ServerResponse, LiveUpdate, ServerEvent, ClientRequest } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire } from '#domain/cloud/values';

type WithoutId<R> = R extends unknown ? Omit<R, 'id'> : never;

/** Speaks to the shop as the app does. */
export class TestClient {
  readonly socket: WebSocket;
  readonly notices: ServerEvent[] = [];
  /** Resolves with the code when the connection has ended. */
  readonly closed: Promise<number>;
  private readonly waiting = new Map<number, (answer: ServerResponse) => void>();
  private readonly lists = new Map<number, (news: LiveUpdate) => void>();
  private lastId = 0;

  static async open(address: string): Promise<TestClient> {
    const client = new TestClient(address);
    await new Promise((resolve, reject) => client.socket.on('open', resolve).on('error', reject));
    return client;
  }

  private constructor(address: string) {
    this.socket = new WebSocket(address);
    this.socket.on('message', data =>
      this.hear(fromWire(JSON.parse(data.toString())) as ServerResponse | ServerEvent),
    );
    this.closed = new Promise(resolve => this.socket.on('close', resolve));
  }

  async ask<T = unknown>(request: WithoutId<ClientRequest>): Promise<T> {
    const id = ++this.lastId;
    const answered = new Promise<ServerResponse>(resolve => this.waiting.set(id, resolve));
    this.socket.send(JSON.stringify(toWire({ id, ...request })));
    const answer = await answered;
    if ('refused' in answer) throw new ApiError(answer.refused, answer.text);
    return answer.ok as T;
  }

  /** `news` gets the whole list, as `id: fields`, each time that it changes. */
  async watch<T>(
    collection: string,
    query: Query,
    news: (rows: (T & { id: string })[]) => void,
  ): Promise<number> {
    const number = this.lastId + 1;
    let ids: readonly string[] = [];
    let docs: LiveUpdate['docs'] = {};
    this.lists.set(number, change => {
      ids = change.ids ?? ids;
      docs = change.whole ? change.docs : { ...docs, ...change.docs };
      news(ids.map(id => ({ ...(docs[id] as T), id })));
    });
    return this.ask<number>({ do: 'watch', collection, query });
  }

  write(path: string, data: object): Promise<unknown> {
    return this.ask({ do: 'write', writeId: crypto.randomUUID(), writes: [{ kind: 'merge', path, data }] });
  }

  private hear(message: ServerResponse | ServerEvent): void {
    if ('live' in message) this.lists.get(message.live)?.(message);
    else if ('id' in message) this.waiting.get(message.id)?.(message);
    else this.notices.push(message);
  }
}
