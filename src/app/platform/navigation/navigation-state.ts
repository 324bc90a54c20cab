import { inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { PageStates } from './page-states.ts';

/**
 * Returns the state that the previous page passed to the page at `Path`. In a browser it survives a reload. It can be
 * missing, because the page can also be opened by its URL.
 */
export const navigationState = <Path extends keyof PageStates>() => navigationStateReader<Path>()();

/**
 * Returns a function that reads the current navigation state. Use it in a page that can be opened again while it is
 * still in the stack: Ionic re-enters the same instance with new state. On back navigation, its fields can be missing.
 */
export function navigationStateReader<Path extends keyof PageStates>(): () =>
  Partial<PageStates[Path]> | undefined {
  const router = inject(Router);
  return () => {
    const navigation = router.currentNavigation();
    // The first page renders after its navigation has already ended.
    const state: unknown = navigation ? navigation.extras.state : history.state;
    return (state ?? undefined) as Partial<PageStates[Path]> | undefined;
  };
}

/** Returns the record id in the page's URL (see `KeyedNavController`). A pasted URL has no navigation state. */
export const routeRecordId = (): string | undefined =>
  inject(ActivatedRoute, { optional: true })?.snapshot.paramMap.get('of') ?? undefined;
