import { inject, Service, signal } from '@angular/core';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { LocalStore } from '#app/platform/storage/local-store';
import type { CheckedOutLine, StoredChoices } from '#app/platform/storage/stored-values';
import type { CommentImages } from './order.topics.ts';

const MAX_AGE_MS = 24 * 60 * 60_000;

interface Choices extends StoredChoices {
  // Pictures are too large for the device's storage, and are lost when the app is reloaded.
  documents?: readonly string[];
  commentImages?: CommentImages;
}

/** Identifies a line of a checkout. A "buy now" line has no id. */
export const lineKey = ({ id, productId }: CheckedOutLine): string => id || productId;

/** The cart, whatever is in it by then, or the product of a "buy now". */
const findSubject = ([line]: readonly CheckedOutLine[]): string =>
  line?.id ? 'cart' : (line?.productId ?? '');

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

  readonly current = signal<Choices>({});

  /** Continues the last checkout, or starts without choices if it was another one. */
  async open(items: readonly CheckedOutLine[]): Promise<void> {
    this.subject = findSubject(items);
    const stored = await this.store.get('checkoutChoices');
    if (stored?.subject !== this.subject || +this.clock.now() - +stored.changedAt >= MAX_AGE_MS)
      return this.current.set({});
    this.current.update(({ documents, commentImages }) => ({ ...stored.choices, documents, commentImages }));
  }

  update(change: Choices): void {
    this.current.update(choices => ({ ...choices, ...change }));
    const { documents: _, commentImages: __, ...choices } = this.current();
    void this.store.set('checkoutChoices', { choices, subject: this.subject, changedAt: this.clock.now() });
  }

  /** The choices for something else stay. They were made in another tab. */
  async end(ordered: readonly CheckedOutLine[]): Promise<void> {
    const stored = await this.store.get('checkoutChoices');
    if (stored?.subject === findSubject(ordered)) await this.store.remove('checkoutChoices');
  }
}
