import { inject, type Signal } from '@angular/core';
import { Documents } from '#app/platform/cloud/documents';
import { watchWhileShown } from '#app/platform/cloud/watch-while-shown';
import { serverValue } from '#app/platform/signals/server-value';

/**
 * Follows the document ids of the user's orders with a payment that the customer has completed and the bank still has to
 * confirm, while the page is shown. Undefined until they are known. Call it in a field initializer.
 */
export function followPendingPayments(): Signal<readonly string[] | undefined> {
  const documents = inject(Documents);
  const orderDocIds = serverValue<readonly string[]>();
  const undecided = {
    where: [
      ['status', '==', 'started'],
      ['hasEnded', '==', true],
    ],
  } as const;
  watchWhileShown(() =>
    documents.watch('paymentAttempts', undecided, attempts =>
      orderDocIds.set(attempts.flatMap(({ purpose }) => (purpose.type === 'order' ? purpose.id : []))),
    ),
  );
  return orderDocIds;
}
