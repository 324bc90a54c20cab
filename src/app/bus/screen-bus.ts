import { DestroyRef, ElementRef, inject } from '@angular/core';
import { serviceBus } from './service-bus.ts';

/** A bus whose subscriptions last until the page, card or modal is destroyed. */
export function screenBus(tag: string) {
  const bus = serviceBus(tag);
  inject(DestroyRef).onDestroy(bus.stopListening);
  return bus;
}

/** A bus whose subscriptions last for one page visit. Ionic keeps covered pages alive, so destruction is too late. */
export function activePageBus(tag: string) {
  const bus = screenBus(tag);
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  for (const event of ['ionViewWillEnter', 'ionViewWillLeave'])
    host.addEventListener(event, bus.stopListening);
  return bus;
}
