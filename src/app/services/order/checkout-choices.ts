import { inject, Service, signal } from '@angular/core';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { LocalStore } from '#app/platform/storage/local-store';
import type { CheckedOutLine, StoredChoices } from '#app/platform/storage/stored-values';
import type { CommentImages } from './order.topics.ts';

const MAX_AGE_MS = 24 * 60 * 60_000;
const OPENED = 'openedCheckout';

/** They are too large for the device's storage, and are lost when the app is reloaded. */
interface Pictures {
  documents?: readonly string[];
  commentImages?: CommentImages;
}

type Choices = StoredChoices & Pictures;

/** Identifies a line of a checkout. A "buy now" line has no id. */
export const lineKey = ({ id, productId }: CheckedOutLine): string => id || productId;

/** The cart or the quotation, whatever is in it by then, or the product of a "buy now" or a subscription. */
const findSubject = ([line]: readonly CheckedOutLine[]): string =>
  line?.orderType === 'quotation' ? 'quotation' : line?.id ? 'cart' : (line?.productId ?? '');

/** A "buy now" replaces the choices for another product, but not those for the cart. */
const storeKey = (subject: string) => (subject === 'cart' ? 'cartChoices' : 'buyNowChoices');

/**
 * What the customer has chosen at the checkout. It is stored with every change, because customers go back to the cart, and phones
 * reload a page that was in the background. It ends with the order, or a day after the last change.
 */
@Service()
export class CheckoutChoices {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStore);
  /** What the choices are for. */
  private subject = '';
  private readonly pictures = new Map<string, Pictures>();

  readonly current = signal<Choices>({});

  /** After a reload, an address page still chooses for the checkout that has opened it. */
  constructor() {
    void this.open(JSON.parse(sessionStorage.getItem(OPENED) ?? '[]') as CheckedOutLine[]);
  }

  /** Continues the last checkout of these items, or starts without choices. */
  async open(items: readonly CheckedOutLine[]): Promise<void> {
    this.subject = findSubject(items);
    sessionStorage.setItem(OPENED, JSON.stringify(items.slice(0, 1)));
    this.current.set(await this.read(items));
  }

  async read(items: readonly CheckedOutLine[]): Promise<Choices> {
    const subject = findSubject(items);
    const stored = await this.store.get(storeKey(subject));
    const isKept = stored?.subject === subject && +this.clock.now() - +stored.changedAt < MAX_AGE_MS;
    return isKept ? { ...stored.choices, ...this.pictures.get(subject) } : {};
  }

  update(change: Choices): void {
    this.current.update(choices => ({ ...choices, ...change }));
    const { documents, commentImages, ...choices } = this.current();
    this.pictures.set(this.subject, { documents, commentImages });
    const stored = { choices, subject: this.subject, changedAt: this.clock.now() };
    void this.store.set(storeKey(this.subject), stored);
  }

  /** The choices for something else stay. They were made in another tab. */
  async end(ordered: readonly CheckedOutLine[]): Promise<void> {
    const subject = findSubject(ordered);
    const stored = await this.store.get(storeKey(subject));
    if (stored?.subject === subject) await this.store.remove(storeKey(subject));
  }
}
