import { ElementRef, inject } from '@angular/core';
import { NavController } from '#app/platform/ionic';

/**
 * Creates the close function of a page shown in a modal: `protected readonly close = modalCloser()`. Its argument
 * becomes the modal's result. If the page was opened by URL instead, closing navigates to the home tab.
 */
export function modalCloser() {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const navigation = inject(NavController);
  return async (result?: unknown): Promise<void> => {
    const modal = host.closest('ion-modal');
    if (modal) await modal.dismiss(result);
    else await navigation.navigateRoot('tabs');
  };
}
