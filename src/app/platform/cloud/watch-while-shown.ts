import { DestroyRef, ElementRef, inject } from '@angular/core';
import type { LiveSubscription } from './live-queries.ts';

/** Keeps a subscription open while the page is shown. Call it in a constructor. */
export function watchWhileShown(subscribe: () => LiveSubscription): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let subscription: LiveSubscription | undefined;
  const stop = () => subscription?.stop();
  const start = () => {
    stop();
    subscription = subscribe();
  };
  page.addEventListener('ionViewWillEnter', start);
  page.addEventListener('ionViewWillLeave', stop);
  inject(DestroyRef).onDestroy(stop);
}
