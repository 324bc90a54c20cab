import { inject } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { Identity } from '../cloud/identity.ts';
import { NavController } from '../ionic.ts';

/**
 * Screens hand whole records to each other, and a browser keeps them in its history. Its back key must not bring them
 * to the next person.
 */
export function scopeHistoryToUser(): void {
  const identity = inject(Identity);
  const navigation = inject(NavController);
  inject(Router).events.subscribe(async event => {
    if (event instanceof NavigationEnd) {
      const person = await identity.uid();
      history.replaceState({ ...history.state, person }, '');
    }
    if (event instanceof NavigationStart) {
      const { person } = { ...event.restoredState } as { person?: string };
      if (person && person !== (await identity.uid()))
        await navigation.navigateRoot('tabs', { replaceUrl: true });
    }
  });
}
