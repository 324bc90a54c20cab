import { DestroyRef, inject, Service } from '@angular/core';
import { endpoints, MAX_MESSAGE_BYTES } from '#domain/cloud/protocol';
import type {
  ServerResponse,
  LiveUpdate,
  ServerEvent,
  ClientRequest,
  SignedIn,
} from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire } from '#domain/cloud/values';
import { BACKEND_URL } from './backend-url.ts';
import { ReconnectingSocket } from './reconnecting-socket.ts';
import { SessionStore } from './session-store.ts';
import { sizeInBytes } from './size-in-bytes.ts';

/** Blocked: by an administrator. */
export type SessionEnd = 'blocked' | 'ended';

type WithoutId<R> = R extends unknown ? Omit<R, 'id'> : never;
export type RequestBody = WithoutId<ClientRequest>;

export interface ConnectionListener {
  news?(news: LiveUpdate): void;
  closed?(): void;
  /** What was watched has to be asked for again: the connection is new, or another person begins. */
  startAnew?(): void;
  /** The backend has ended the session. */
  signedOut?(why: SessionEnd): void;
}

interface Waiting {
  readonly request: RequestBody;
  readonly text: string;
  readonly limit: number;
  answered: (answer: unknown) => void;
  refused: (why: ApiError) => void;
  /** Over the present connection. */
  sent?: boolean;
  timer?: ReturnType<typeof setTimeout>;
}

const timeToConnect = 10_000;
const timeToAnswer = 30_000;

/** Asked again after a lost answer, these would not mean the same. */
const onlyOnce: readonly RequestBody['do'][] = [
  'call',
  'resume',
  'sendCode',
  'signInWithCode',
  'signInWithProvider',
  'unwatch',
  'watch',
];

/** Whoever waits for these answers would go on with them for somebody who has left. */
const personal: readonly RequestBody['do'][] = ['call', 'identityToken', 'list', 'read', 'write'];

/**
 * Carries requests to the backend in the order in which they were made, over as many connections as it takes. What
 * was sent and not answered is sent again, and everything settles within its time limit, unless the person signs out
 * in the meantime: then it never does.
 */
@Service()
export class Connection {
  private readonly listeners: ConnectionListener[] = [];
  private readonly waiting = new Map<number, Waiting>();
  private lastId = 0;
  private readonly socket: ReconnectingSocket;
  /** Of the person for whom the first waiting request was made. */
  private session: string | undefined;
  private isUnderWay = false;

  constructor() {
    const remembered = inject(SessionStore)
      .read()
      .then(person => (this.session = person?.session));
    this.socket = new ReconnectingSocket(inject(BACKEND_URL).replace(/^http/, 'ws') + endpoints.socket, {
      opened: () => void remembered.then(() => this.goOn()),
      closed: () => this.pause(),
      heard: text => this.hear(fromWire(JSON.parse(text)) as ServerResponse | ServerEvent),
    });
    inject(DestroyRef).onDestroy(() => this.socket.end());
  }

  /** The backend hears what is asked, and knows for whom. */
  get isOpen(): boolean {
    return this.isUnderWay;
  }

  listen(listener: ConnectionListener): void {
    this.listeners.push(listener);
  }

  ask<Answer>(ask: RequestBody, limit = timeToAnswer): Promise<Answer> {
    return new Promise((resolve, reject) =>
      this.exchange(ask, limit, answer => resolve(answer as Answer), reject),
    );
  }

  /** Like `ask`, for those who must have the answer before the next message is heard. */
  exchange(
    ask: RequestBody,
    limit: number,
    answered: Waiting['answered'],
    refused: Waiting['refused'],
  ): void {
    const id = ++this.lastId;
    const text = JSON.stringify(toWire({ id, ...ask }));
    if (sizeInBytes(text) > MAX_MESSAGE_BYTES) return refused(new ApiError('too-large'));
    const waiting: Waiting = { request: ask, text, limit, answered, refused };
    this.waiting.set(id, waiting);
    if (this.isOpen) this.send(id, waiting);
    else this.allow(timeToConnect, id, waiting);
    if (ask.do === 'signOut') this.leavePerson();
  }

  /**
   * Not only when the sign-out is answered: from now on nothing of the last person may be shown or kept. What they
   * have saved is still carried out.
   */
  private leavePerson(): void {
    for (const waiting of this.waiting.values())
      if (personal.includes(waiting.request.do)) waiting.answered = waiting.refused = () => undefined;
    this.startAnew();
  }

  private send(id: number, waiting: Waiting): void {
    waiting.sent = true;
    this.allow(waiting.limit, id, waiting);
    this.socket.send(waiting.text);
  }

  private allow(time: number, id: number, waiting: Waiting): void {
    clearTimeout(waiting.timer);
    if (waiting.limit !== Infinity) waiting.timer = setTimeout(() => this.giveUp(id), time);
  }

  private giveUp(id: number): void {
    const waiting = this.settle(id);
    waiting?.refused(new ApiError('unavailable'));
    // A late answer would leave the phone signed in without knowing it.
    if (waiting?.sent && isSignIn(waiting.request)) this.socket.connect();
  }

  private settle(id: number): Waiting | undefined {
    const waiting = this.waiting.get(id);
    clearTimeout(waiting?.timer);
    this.waiting.delete(id);
    return waiting;
  }

  private goOn(): void {
    if (this.isOpen || !this.socket.isOpen) return; // closed again meanwhile
    this.isUnderWay = true;
    const inOrder = [...this.waiting];
    if (this.session) this.resume(this.session);
    for (const [id, waiting] of inOrder) this.send(id, waiting);
    this.startAnew();
  }

  private resume(session: string): void {
    const ended = (person: unknown) => person === null && this.endSession('ended');
    const blocked = ({ code }: ApiError) => code === 'disabled' && this.endSession('blocked');
    this.exchange({ do: 'resume', session }, timeToAnswer, ended, blocked);
  }

  private pause(): void {
    this.isUnderWay = false;
    this.listeners.forEach(listener => listener.closed?.());
    for (const [id, waiting] of this.waiting) {
      if (!waiting.sent) continue; // goes on counting, however often connecting fails
      waiting.sent = false;
      if (onlyOnce.includes(waiting.request.do)) this.settle(id)?.refused(new ApiError('unavailable'));
      else this.allow(timeToConnect, id, waiting);
    }
  }

  private hear(message: ServerResponse | ServerEvent): void {
    if ('live' in message) return this.listeners.forEach(listener => listener.news?.(message));
    if ('signedOut' in message) return this.endSession(message.signedOut);
    const waiting = this.settle(message.id);
    if (!waiting) return;
    if ('refused' in message) return waiting.refused(new ApiError(message.refused, message.text));
    if (waiting.request.do === 'signOut') this.session = undefined;
    if (isSignIn(waiting.request)) {
      this.session = (message.ok as SignedIn).session;
      this.startAnew();
    }
    waiting.answered(message.ok);
  }

  private endSession(why: SessionEnd): void {
    this.session = undefined;
    this.startAnew();
    this.listeners.forEach(listener => listener.signedOut?.(why));
  }

  private startAnew(): void {
    this.listeners.forEach(listener => listener.startAnew?.());
  }
}

const isSignIn = (ask: RequestBody) => ask.do === 'signInWithCode' || ask.do === 'signInWithProvider';
