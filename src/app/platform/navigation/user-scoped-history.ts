import { inject } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { NavController } from '#app/platform/ionic';
import { Identity } from '../cloud/identity.ts';

/**
 * Pages pass whole records in the navigation state, which the browser stores in its history. Each entry is tagged with
 * the user id, so that the back button cannot show one user's data to the next.
 */
export function scopeHistoryToUser(): void {
  const identity = inject(Identity);
  const navigation = inject(NavController);
  async function tagCurrentEntry(): Promise<void> {
    const uid = await identity.uid();
    history.replaceState({ ...history.state, person: uid }, '');
  }
  async function leaveEntryOfOtherUser({ restoredState }: NavigationStart): Promise<void> {
    const { person: ownerId } = { ...restoredState } as { person?: string };
    if (ownerId && ownerId !== (await identity.uid()))
      await navigation.navigateRoot('tabs', { replaceUrl: true });
  }
  inject(Router).events.subscribe(event => {
    if (event instanceof NavigationEnd) void tagCurrentEntry();
    if (event instanceof NavigationStart) void leaveEntryOfOtherUser(event);
  });
}
