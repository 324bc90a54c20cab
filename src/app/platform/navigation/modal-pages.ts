import { inject, Service, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { ModalController, type ModalOptions } from '../ionic.ts';
import { presentOverlay } from './present-overlay.ts';

type Options = Omit<ModalOptions, 'component'>;

/** Opens screens over the present one. They are found in the table of routes, so that services need not know them. */
@Service()
export class ModalPages {
  private readonly modals = inject(ModalController);
  private readonly router = inject(Router);
  private readonly waiting = new Set<string>();

  /** Answers what the person chose there; nothing also to the second of two quick taps. */
  async ask<Choice>(path: string, options: Options = {}): Promise<Choice | undefined> {
    if (this.waiting.has(path)) return undefined;
    this.waiting.add(path);
    try {
      const modal = await this.create(path, options);
      await presentOverlay(modal);
      return (await modal.onWillDismiss<Choice>()).data;
    } finally {
      this.waiting.delete(path);
    }
  }

  /** Fails when the path has no screen. */
  async create(path: string, options: Options): Promise<HTMLIonModalElement> {
    const screen = this.router.config.find(route => route.path === path);
    if (!screen?.loadComponent) throw new Error(`No screen at ${path}`);
    const loaded = (await screen.loadComponent()) as { default: Type<unknown> };
    return this.modals.create({ ...options, component: loaded.default });
  }

  /** Everything that lies over the screens, alerts included. */
  async closeAll(): Promise<void> {
    const kinds = 'ion-modal, ion-alert, ion-action-sheet, ion-loading, ion-popover';
    await Promise.all(
      [...document.querySelectorAll<HTMLIonModalElement>(kinds)].map(overlay => overlay.dismiss()),
    );
  }
}
