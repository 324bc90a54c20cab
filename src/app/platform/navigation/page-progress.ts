import { inject, Service } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';
import { END_EVENTS } from './keyed-nav-controller.ts';

/** Most pages open sooner, and a bar for a moment would only distract. After a tap in the side menu, its closing comes on top. */
const DELAY_MS = 150;

/**
 * Shows a moving bar at the top of the window while the files of a page or modal load. On a slow line this takes seconds, in which
 * a tap would seem to have done nothing.
 */
@Service()
export class PageProgress {
  private readonly bar = createBar();
  private loadingPages = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(Router).events.subscribe(event => {
      // The logo covers the first page until it is ready.
      if (!('id' in event) || event.id === 1) return;
      if (event instanceof NavigationStart) this.add(1);
      else if (END_EVENTS.some(type => event instanceof type)) this.add(-1);
    });
  }

  /** The router loads pages without this. */
  async showDuring<Result>(loading: Promise<Result>): Promise<Result> {
    this.add(1);
    try {
      return await loading;
    } finally {
      this.add(-1);
    }
  }

  private add(change: 1 | -1): void {
    this.loadingPages += change;
    if (this.loadingPages) this.timer ??= setTimeout(() => (this.bar.hidden = false), DELAY_MS);
    else {
      clearTimeout(this.timer);
      this.timer = undefined;
      this.bar.hidden = true;
    }
  }
}

function createBar(): HTMLElement {
  const bar = document.createElement('div');
  bar.className = 'page-progress';
  bar.ariaHidden = 'true';
  bar.hidden = true;
  document.body.append(bar);
  return bar;
}
