import { afterNextRender, signal, type Signal } from '@angular/core';

/** Long enough for the first content to be painted, even on a slow device. */
const FIRST_PAINT_DELAY_MS = 300;

/** Becomes true after the component's first paint. Until then, omit what is below the screen and moves nothing on it. */
export function afterFirstPaint(): Signal<boolean> {
  const isPainted = signal(false);
  afterNextRender(() => setTimeout(() => isPainted.set(true), FIRST_PAINT_DELAY_MS));
  return isPainted.asReadonly();
}
