import { inject, Service, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { ModalController, type ModalOptions } from '@ionic/angular';

/** Opens screens over the present one. They are found in the table of routes, so that services need not know them. */
@Service()
export class ModalPages {
  private readonly modals = inject(ModalController);
  private readonly router = inject(Router);

  /** Fails when the path has no screen. */
  async create(path: string, options: Omit<ModalOptions, 'component'>): Promise<HTMLIonModalElement> {
    const screen = this.router.config.find(route => route.path === path);
    if (!screen?.loadComponent) throw new Error(`No screen at ${path}`);
    const component = (await screen.loadComponent()) as Type<unknown>;
    return this.modals.create({ ...options, component });
  }

  /** Everything that lies over the screens, alerts included. */
  async closeAll(): Promise<void> {
    const kinds = 'ion-modal, ion-alert, ion-action-sheet, ion-loading, ion-popover';
    await Promise.all(
      [...document.querySelectorAll<HTMLIonModalElement>(kinds)].map(overlay => overlay.dismiss()),
    );
  }
}
