import { inject, Service, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { ModalController, type ModalOptions } from '../ionic.ts';
import { presentOverlay } from './present-overlay.ts';

type Options = Omit<ModalOptions, 'component'>;

/** Opens pages as modals. Pages are looked up in the route table, so that services need not import them. */
@Service()
export class ModalPages {
  private readonly modals = inject(ModalController);
  private readonly router = inject(Router);
  private readonly openPaths = new Set<string>();

  /** Opens the page and returns its result. Returns undefined if it is already open, e.g. after a double tap. */
  async open<Result>(path: string, options: Options = {}): Promise<Result | undefined> {
    if (this.openPaths.has(path)) return undefined;
    this.openPaths.add(path);
    try {
      const modal = await this.create(path, options);
      await presentOverlay(modal);
      return (await modal.onWillDismiss<Result>()).data;
    } finally {
      this.openPaths.delete(path);
    }
  }

  /** Opens the full-screen image viewer at `index`. */
  showImages(imgs: readonly { url: string }[], index = 0): Promise<void> {
    return this.open('image-modal', { cssClass: 'photo-modal-class', componentProps: { imgs, index } });
  }

  /** Throws if the path has no page. */
  async create(path: string, options: Options): Promise<HTMLIonModalElement> {
    const pageRoute = this.router.config.find(route => route.path === path);
    if (!pageRoute?.loadComponent) throw new Error(`No screen at ${path}`);
    const loaded = (await pageRoute.loadComponent()) as { default: Type<unknown> };
    return this.modals.create({ ...options, component: loaded.default });
  }

  /** Dismisses all overlays, including alerts. */
  async closeAll(): Promise<void> {
    const selector = 'ion-modal, ion-alert, ion-action-sheet, ion-loading, ion-popover';
    await Promise.all(
      [...document.querySelectorAll<HTMLIonModalElement>(selector)].map(overlay => overlay.dismiss()),
    );
  }
}
