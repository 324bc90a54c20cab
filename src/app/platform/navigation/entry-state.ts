import { inject } from '@angular/core';
import { Router } from '@angular/router';

/** What the screen that opened this one hands over. In a browser it outlives a reload. */
export function entryState<State extends object>(): Partial<State> | undefined {
  const navigation = inject(Router).currentNavigation();
  // The first screen is drawn when its navigation has ended already.
  const state: unknown = navigation ? navigation.extras.state : history.state;
  return (state ?? undefined) as Partial<State> | undefined;
}
