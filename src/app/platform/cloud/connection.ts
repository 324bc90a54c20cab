import { DestroyRef, inject, Service } from '@angular/core';
import { addresses, largestMessage } from '#domain/cloud/protocol';
import type { Answer, LiveNews, Notice, Request, SignedIn } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import { fromWire, toWire } from '#domain/cloud/values';
import { BackendAddress } from './backend-address.ts';
import { LastingSocket } from './lasting-socket.ts';
import { SessionMemory } from './session-memory.ts';
import { sizeInBytes } from './size-in-bytes.ts';

/** Blocked: by an administrator. */
export type SessionEnd = 'blocked' | 'ended';

type WithoutId<R> = R extends unknown ? Omit<R, 'id'> : never;
export type Ask = WithoutId<Request>;

export interface ConnectionListener {
  news?(news: LiveNews): void;
  closed?(): void;
  /** What was watched has to be asked for again: the connection is new, or another person begins. */
  startAnew?(): void;
  /** The backend has ended the session. */
  signedOut?(why: SessionEnd): void;
}

interface Waiting {
  readonly ask: Ask;
  readonly text: string;
  readonly limit: number;
  answered: (answer: unknown) => void;
  refused: (why: Refused) => void;
  /** Over the present connection. */
  sent?: boolean;
  timer?: ReturnType<typeof setTimeout>;
}

const timeToConnect = 10_000;
const timeToAnswer = 30_000;

/** Asked again after a lost answer, these would not mean the same. */
const onlyOnce: readonly Ask['do'][] = [
  'call',
  'resume',
  'sendCode',
  'signInWithCode',
  'signInWithProvider',
  'unwatch',
  'watch',
];

/** Whoever waits for these answers would go on with them for somebody who has left. */
const personal: readonly Ask['do'][] = ['call', 'identityToken', 'list', 'read', 'write'];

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
  private readonly socket: LastingSocket;
  /** Of the person for whom the first waiting request was made. */
  private session: string | undefined;
  private isUnderWay = false;

  constructor() {
    const remembered = inject(SessionMemory)
      .read()
      .then(person => (this.session = person?.session));
    this.socket = new LastingSocket(inject(BackendAddress).replace(/^http/, 'ws') + addresses.socket, {
      opened: () => void remembered.then(() => this.goOn()),
      closed: () => this.pause(),
      heard: text => this.hear(fromWire(JSON.parse(text)) as Answer | Notice),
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

  ask<Answer>(ask: Ask, limit = timeToAnswer): Promise<Answer> {
    return new Promise((resolve, reject) =>
      this.exchange(ask, limit, answer => resolve(answer as Answer), reject),
    );
  }

  /** Like `ask`, for those who must have the answer before the next message is heard. */
  exchange(ask: Ask, limit: number, answered: Waiting['answered'], refused: Waiting['refused']): void {
    const id = ++this.lastId;
    const text = JSON.stringify(toWire({ id, ...ask }));
    if (sizeInBytes(text) > largestMessage) return refused(new Refused('too-large'));
    const waiting: Waiting = { ask, text, limit, answered, refused };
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
      if (personal.includes(waiting.ask.do)) waiting.answered = waiting.refused = () => undefined;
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
    waiting?.refused(new Refused('unavailable'));
    // A late answer would leave the phone signed in without knowing it.
    if (waiting?.sent && isSignIn(waiting.ask)) this.socket.connect();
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
    const blocked = ({ code }: Refused) => code === 'disabled' && this.endSession('blocked');
    this.exchange({ do: 'resume', session }, timeToAnswer, ended, blocked);
  }

  private pause(): void {
    this.isUnderWay = false;
    this.listeners.forEach(listener => listener.closed?.());
    for (const [id, waiting] of this.waiting) {
      if (!waiting.sent) continue; // goes on counting, however often connecting fails
      waiting.sent = false;
      if (onlyOnce.includes(waiting.ask.do)) this.settle(id)?.refused(new Refused('unavailable'));
      else this.allow(timeToConnect, id, waiting);
    }
  }

  private hear(message: Answer | Notice): void {
    if ('live' in message) return this.listeners.forEach(listener => listener.news?.(message));
    if ('signedOut' in message) return this.endSession(message.signedOut);
    const waiting = this.settle(message.id);
    if (!waiting) return;
    if ('refused' in message) return waiting.refused(new Refused(message.refused, message.text));
    if (waiting.ask.do === 'signOut') this.session = undefined;
    if (isSignIn(waiting.ask)) {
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

const isSignIn = (ask: Ask) => ask.do === 'signInWithCode' || ask.do === 'signInWithProvider';
