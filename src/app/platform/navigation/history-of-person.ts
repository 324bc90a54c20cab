import { inject } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { NavController } from '@ionic/angular';
import { Identity } from '../cloud/identity.ts';

/**
 * Screens hand whole records to each other, and a browser keeps them in its history. Its back key must not bring them
 * to the next person.
 */
export function keepHistoryToItsPerson(): void {
  const navigation = inject(NavController);
  let person = '';
  inject(Identity).states(user => (person = user?.uid ?? ''));
  inject(Router).events.subscribe(event => {
    if (event instanceof NavigationEnd) history.replaceState({ ...history.state, person }, '');
    if (!(event instanceof NavigationStart)) return;
    const { person: owner } = { ...event.restoredState } as { person?: string };
    if (owner && owner !== person) void navigation.navigateRoot('tabs', { replaceUrl: true });
  });
}
