import { inject } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';
import { END_EVENTS } from './keyed-nav-controller.ts';

/** Most pages open sooner, and a bar for a moment would only distract. After a tap in the side menu, its closing comes on top. */
const DELAY_MS = 150;

/**
 * Shows a moving bar at the top of the window while the next page's files load. On a slow line this takes seconds, in which a tap
 * would seem to have done nothing.
 */
export function showPageProgress(): void {
  const bar = document.createElement('div');
  bar.className = 'page-progress';
  bar.ariaHidden = 'true';
  bar.hidden = true;
  document.body.append(bar);

  let timer: ReturnType<typeof setTimeout> | undefined;
  inject(Router).events.subscribe(event => {
    const isStart = event instanceof NavigationStart;
    if (!isStart && !END_EVENTS.some(type => event instanceof type)) return;
    clearTimeout(timer);
    if (!isStart) bar.hidden = true;
    // The logo covers the first page until it is ready.
    else if (event.id > 1) timer = setTimeout(() => (bar.hidden = false), DELAY_MS);
  });
}
