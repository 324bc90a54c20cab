import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { captureSnapshot } from './capture-snapshot.ts';

/** Milliseconds after which everything has found its place. */
const pageSettled = 2500;

const key = 'firstLook';

/**
 * The front page as it stood on the screen last. assets/startup-snapshot.js shows it at the next start, long before the app
 * itself is there.
 */
@Service()
export class StartupSnapshot {
  private readonly router = inject(Router);

  /** From now on, each time the front page shows, and when somebody leaves the app from there. */
  save(): void {
    const whenSettled = () => setTimeout(() => this.take(), pageSettled);
    document.addEventListener('ionViewDidEnter', whenSettled, { capture: true });
    document.addEventListener('visibilitychange', () => document.hidden && this.take());
  }

  /** It shows what somebody has in the cart. */
  clear(): void {
    localStorage.removeItem(key);
  }

  private take(): void {
    const page = document.querySelector('ion-app > ion-router-outlet');
    if (!page || !this.router.url.endsWith('/shop-categories')) return;
    const goBack = rewind(page);
    const look = { width: innerWidth, height: innerHeight, photo: captureSnapshot(page) };
    goBack();
    localStorage.setItem(key, JSON.stringify(look));
  }
}

/** The next start begins at the top, with the first banner. Nobody sees it, since nothing is drawn before `goBack`. */
function rewind(page: Element): () => void {
  const moved = scrolledIn(page).map(element => ({
    element,
    top: element.scrollTop,
    left: element.scrollLeft,
  }));
  const go = (element: Element, top: number, left: number) =>
    element.scrollTo({ top, left, behavior: 'instant' });
  for (const { element } of moved) go(element, 0, 0);
  return () => moved.forEach(({ element, top, left }) => go(element, top, left));
}

function scrolledIn(element: Element): Element[] {
  const inside = [...element.children, ...(element.shadowRoot?.children ?? [])].flatMap(scrolledIn);
  return element.scrollTop || element.scrollLeft ? [element, ...inside] : inside;
}
