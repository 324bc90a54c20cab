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
  /** The router's navigations by number, and the files of modals. */
  private readonly loading = new Set<unknown>();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(Router).events.subscribe(event => {
      // The logo covers the first page until it is ready.
      if (!('id' in event) || event.id === 1) return;
      if (event instanceof NavigationStart) this.loading.add(event.id);
      // A navigation to the current page ends without having started.
      else if (END_EVENTS.some(type => event instanceof type)) this.loading.delete(event.id);
      this.update();
    });
  }

  /** The router loads pages without this. */
  async showDuring<Result>(files: Promise<Result>): Promise<Result> {
    this.loading.add(files);
    this.update();
    try {
      return await files;
    } finally {
      this.loading.delete(files);
      this.update();
    }
  }

  private update(): void {
    if (this.loading.size) this.timer ??= setTimeout(() => (this.bar.hidden = false), DELAY_MS);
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
