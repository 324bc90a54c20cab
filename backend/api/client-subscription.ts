import type { Query } from '#domain/cloud/query';
import { queryKey, type LiveQueries, type Watch } from '#backend/engine/store/live/live-queries';
import {
  emptySnapshot,
  type EncodedUpdate,
  type AuthorizedQuery,
} from '#backend/engine/store/live/live-query';
import type { ClientSocket } from './client-socket.ts';

/** In bytes. A single change goes to thousands of phones at once, and would be packed anew for each. */
const worthPacking = 10_000;

/** One live query of a client. It goes on under its number when the client may see other things than before. */
export class ClientSubscription {
  readonly collection: string;
  readonly query: Query;
  private readonly head: Buffer;
  private readonly live: LiveQueries;
  private readonly line: ClientSocket;
  private question?: AuthorizedQuery;
  private watch?: Watch;

  constructor(number: number, collection: string, query: Query, live: LiveQueries, line: ClientSocket) {
    this.head = Buffer.from(`{"live":${number},`);
    this.collection = collection;
    this.query = query;
    this.live = live;
    this.line = line;
  }

  /** Resolves after the first news; `opened` is called just before them. */
  async subscribe(question: AuthorizedQuery, opened?: () => void): Promise<void> {
    if (this.question && queryKey(question) === queryKey(this.question)) return;
    this.stop();
    this.question = question;

    // Who is behind gets no single news, but the whole list once he has caught up.
    let hasMissed = false;
    const tell = (news: EncodedUpdate) => {
      opened?.();
      opened = undefined;
      if (hasMissed) return;
      hasMissed = this.line.isBackpressured;
      if (!hasMissed) return this.send(news);
      void this.line.drained().then(() => {
        hasMissed = false;
        if (this.watch === watch) tell(watch.answer.snapshot());
      });
    };
    const watch = this.live.watch(question, tell);
    this.watch = watch;
    await watch.opened;
  }

  /** The client may not ask this any more; perhaps again later. */
  hide(): void {
    if (!this.question) return;
    this.stop();
    this.send(emptySnapshot);
  }

  stop(): void {
    this.watch?.stop();
    this.watch = undefined;
    this.question = undefined;
  }

  private send(news: EncodedUpdate): void {
    this.line.send(Buffer.concat([this.head, news]), { compress: news.length > worthPacking });
  }
}
