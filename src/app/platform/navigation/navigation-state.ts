import { inject } from '@angular/core';
import { Router } from '@angular/router';

/** What the screen that opened this one hands over. In a browser it outlives a reload. */
export const navigationState = <State extends object>() => navigationStates<State>()();

/**
 * For a screen that others lead to while it still lies below them: Ionic then enters the same page again, with another
 * state. Undefined on the way back to it.
 */
export function navigationStates<State extends object>(): () => Partial<State> | undefined {
  const router = inject(Router);
  return () => {
    const navigation = router.currentNavigation();
    // The first screen is drawn when its navigation has ended already.
    const state: unknown = navigation ? navigation.extras.state : history.state;
    return (state ?? undefined) as Partial<State> | undefined;
  };
}
