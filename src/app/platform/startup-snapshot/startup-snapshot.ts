import { ApplicationRef, inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { captureSnapshot } from './capture-snapshot.ts';

/** How long a page takes to finish its layout after entering. */
const SETTLE_DELAY_MS = 2500;

const key = 'startupSnapshot';

/**
 * Saves a snapshot of the home page. The script in index.html shows it at the next launch, long before the app has
 * loaded.
 */
@Service()
export class StartupSnapshot {
  private readonly application = inject(ApplicationRef);
  private readonly router = inject(Router);
  private timer?: ReturnType<typeof setTimeout>;

  /** Starts saving a snapshot whenever the home page is shown, and when the user leaves the app from it. */
  save(): void {
    document.addEventListener('ionViewDidEnter', () => this.captureWhenSettled(), { capture: true });
    document.addEventListener('visibilitychange', () => document.hidden && this.capture());
  }

  /** Deletes the snapshot, which shows user data such as the cart contents. */
  clear(): void {
    localStorage.removeItem(key);
  }

  private captureWhenSettled(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.capture(), SETTLE_DELAY_MS);
  }

  private capture(): void {
    const page = document.querySelector('ion-split-pane');
    if (!page || !this.router.url.endsWith('/shop-categories')) return;
    // The next start would show that the cart is still loading.
    if (page.querySelector('app-shop-categories [aria-busy]')) return this.captureWhenSettled();
    const restoreScroll = resetScroll(page);
    this.renderScrollPosition(page);
    const snapshot = { width: innerWidth, height: innerHeight, html: captureSnapshot(page) };
    restoreScroll();
    this.renderScrollPosition(page);
    localStorage.setItem(key, JSON.stringify(snapshot));
  }

  /** Updates what depends on the scroll position, such as the dots below the banners, without a transition. */
  private renderScrollPosition(page: Element): void {
    this.application.tick();
    for (const animation of page.getAnimations({ subtree: true }))
      if (animation instanceof CSSTransition) animation.finish();
  }
}

/**
 * Scrolls everything to its start, as it will be at the next launch. Returns a function that restores the positions;
 * nothing is painted in between, so the user does not notice.
 */
function resetScroll(page: Element): () => void {
  const scrolled = findScrolled(page).map(element => ({
    element,
    top: element.scrollTop,
    left: element.scrollLeft,
  }));
  const scroll = (element: Element, top: number, left: number) => {
    element.scrollTo({ top, left, behavior: 'instant' });
    element.dispatchEvent(new Event('scroll')); // the browser's own event comes with the next frame
  };
  for (const { element } of scrolled) scroll(element, 0, 0);
  return () => scrolled.forEach(({ element, top, left }) => scroll(element, top, left));
}

function findScrolled(element: Element): Element[] {
  const inside = [...element.children, ...(element.shadowRoot?.children ?? [])].flatMap(findScrolled);
  return element.scrollTop || element.scrollLeft ? [element, ...inside] : inside;
}
