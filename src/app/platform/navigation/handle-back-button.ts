import { DestroyRef, inject } from '@angular/core';
import { Platform } from '#app/platform/ionic';

type BackButtonHandler = Parameters<Platform['backButton']['subscribeWithPriority']>[1];

/**
 * Handles the phone's back button as long as the page exists, above the handlers that would leave it and below those of
 * overlays. Call this in a constructor.
 */
export function handleBackButton(handler: BackButtonHandler): void {
  const subscription = inject(Platform).backButton.subscribeWithPriority(1, handler);
  inject(DestroyRef).onDestroy(() => subscription.unsubscribe());
}
