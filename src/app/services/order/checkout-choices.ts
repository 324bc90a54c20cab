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

/**
 * What the customer has chosen at the checkout. It is stored with every change, because customers go back to the cart, and phones
 * reload a page that was in the background. It ends with the order, or a day after the last change.
 */
@Service()
export class CheckoutChoices {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStore);
  /** What the choices are for. After a reload, an address page still chooses for the checkout that has opened it. */
  private subject = sessionStorage.getItem(OPENED) ?? '';
  private readonly pictures = new Map<string, Pictures>();

  readonly current = signal<Choices>({});

  constructor() {
    void this.load();
  }

  /** Continues the last checkout of these items, or starts without choices. */
  open(items: readonly CheckedOutLine[]): Promise<void> {
    this.subject = findSubject(items);
    sessionStorage.setItem(OPENED, this.subject);
    return this.load();
  }

  async read(subject: string): Promise<Choices> {
    const stored = await this.store.get(`choices/${subject}`);
    const isKept = stored && +this.clock.now() - +stored.changedAt < MAX_AGE_MS;
    return isKept ? { ...stored.choices, ...this.pictures.get(subject) } : {};
  }

  update(change: Choices): void {
    this.current.update(choices => ({ ...choices, ...change }));
    const { documents, commentImages, ...choices } = this.current();
    this.pictures.set(this.subject, { documents, commentImages });
    void this.store.set(`choices/${this.subject}`, { choices, changedAt: this.clock.now() });
  }

  end(ordered: readonly CheckedOutLine[]): Promise<void> {
    return this.store.remove(`choices/${findSubject(ordered)}`);
  }

  private async load(): Promise<void> {
    this.current.set(await this.read(this.subject));
  }
}
