import { inject, Service } from '@angular/core';
import { isDesktop } from '#app/platform/device/desktop';
import type { ActionSheetOptions } from '#app/platform/ionic';
import { ActionSheetController } from '#app/platform/ionic-lazy';
import { Dialogs } from './dialogs.ts';

/** Returns the `inset` of a menu that opens at a button, towards the middle of the window. */
function insetAt(button: Element): string {
  const { top, right, bottom, left } = button.getBoundingClientRect();
  const vertical = top < innerHeight / 2 ? [`${bottom}px`, 'auto'] : ['auto', `${innerHeight - top}px`];
  const horizontal = left < innerWidth / 2 ? ['auto', `${left}px`] : [`${innerWidth - right}px`, 'auto'];
  return `${vertical[0]} ${horizontal[0]} ${vertical[1]} ${horizontal[1]}`;
}

/** Shows action sheets. Separate from `Dialogs`, which is part of the initial bundle. */
@Service()
export class ActionSheets {
  private readonly controller = inject(ActionSheetController);
  private readonly dialogs = inject(Dialogs);

  /** On a desktop, the sheet opens as a menu at the button that was pressed. */
  async present(options: ActionSheetOptions): Promise<void> {
    const button = isDesktop() && document.activeElement?.closest('button, ion-button, [role=button]');
    await this.dialogs.showOnce(options.header ?? '', async () => {
      if (!button) return this.controller.create(options);
      const menu = await this.controller.create({ ...options, cssClass: 'menu', animated: false });
      menu.style.setProperty('--inset', insetAt(button));
      return menu;
    });
  }
}
