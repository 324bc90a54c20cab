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

/**
 * What the customer has chosen at the checkout. It is stored with every change, because customers go back to the cart, and phones
 * reload a page that was in the background. It ends when its items are ordered, or a day after the last change.
 */
@Service()
export class CheckoutChoices {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStore);
  /** The items that the choices are for. */
  private lines: readonly string[] = [];

  readonly current = signal<Choices>({});

  /** Continues the checkout of these items, or starts without choices if none of them was in the last one. */
  async open(items: readonly CheckedOutLine[]): Promise<void> {
    this.lines = items.map(lineKey);
    const stored = await this.store.get('checkoutChoices');
    const isSameCheckout = stored?.lines.some(line => this.lines.includes(line));
    if (!stored || !isSameCheckout || this.clock.now().getTime() - stored.changedAt.getTime() >= MAX_AGE_MS)
      return this.current.set({});
    this.current.update(({ documents, commentImages }) => ({ ...stored.choices, documents, commentImages }));
    await this.store.set('checkoutChoices', { ...stored, lines: this.lines });
  }

  update(change: Choices): void {
    this.current.update(choices => ({ ...choices, ...change }));
    const { documents: _, commentImages: __, ...choices } = this.current();
    void this.store.set('checkoutChoices', { choices, lines: this.lines, changedAt: this.clock.now() });
  }

  /** The choices for other items stay. They were made in another tab. */
  async end(ordered: readonly CheckedOutLine[]): Promise<void> {
    const stored = await this.store.get('checkoutChoices');
    if (ordered.some(line => stored?.lines.includes(lineKey(line))))
      await this.store.remove('checkoutChoices');
  }
}
