import { effect, signal, type Signal } from '@angular/core';

/**
 * The answer to a question about signals: `vendor = answerTo(() => this.vendors.getVendorData(this.vendorId()))`. When
 * one changes that was read before the first wait, it asks anew. Undefined meanwhile, and when there is no question.
 *
 * Angular's `resource` can do more. But wherever it is used, it makes an error while the app starts, and a browser
 * whose tools are open reads the whole app a second time to say where that was.
 */
export function asyncComputed<Answer>(
  ask: () => Promise<Answer> | '' | undefined,
): Signal<Answer | undefined> {
  const answer = signal<Answer | undefined>(undefined);
  effect(async onCleanup => {
    let isLatest = true;
    onCleanup(() => (isLatest = false));
    const asking = ask();
    answer.set(undefined);
    const given = await asking;
    if (isLatest) answer.set(given || undefined);
  });
  return answer;
}
