import { ElementRef, inject } from '@angular/core';
import { NavController } from '@ionic/angular';

/**
 * For a screen that lies in a modal: `protected readonly close = modalCloser()`. What it is called with goes to whoever
 * opened the modal. A screen that was opened by its address lies in none, and leads to the home tab.
 */
export function modalCloser() {
  const screen = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const navigation = inject(NavController);
  return async (choice?: unknown): Promise<void> => {
    const modal = screen.closest('ion-modal');
    if (modal) await modal.dismiss(choice);
    else await navigation.navigateRoot('tabs');
  };
}
