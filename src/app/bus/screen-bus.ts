import { DestroyRef, ElementRef, inject } from '@angular/core';
import { serviceBus } from './service-bus.ts';

/** For the whole life of a screen, card or modal. */
export function screenBus(tag: string) {
  const bus = serviceBus(tag);
  inject(DestroyRef).onDestroy(bus.stopListening);
  return bus;
}

/** For one visit: Ionic keeps a left screen alive behind the next one, so destruction would come too late. */
export function activePageBus(tag: string) {
  const bus = screenBus(tag);
  const screen = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  for (const edge of ['ionViewWillEnter', 'ionViewWillLeave'])
    screen.addEventListener(edge, bus.stopListening);
  return bus;
}
