import { inject, Service, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { MenuController, ModalController, type ModalOptions } from '#app/platform/ionic';
import { ErrorLog } from '../log/error-log.ts';
import { keepBackButtonInApp } from './close-overlays-on-back.ts';
import { PageFailureToast } from './page-failure-toast.ts';
import type { PageInputs, PagePath } from './page-inputs.ts';
import { PageProgress } from './page-progress.ts';
import { presentOverlay } from './present-overlay.ts';
import { ReplacedBuild } from './replaced-build.ts';

type Options<Path extends PagePath> = Omit<ModalOptions, 'component' | 'componentProps'> &
  (keyof PageInputs<Path> extends never
    ? { componentProps?: undefined }
    : object extends PageInputs<Path>
      ? { componentProps?: PageInputs<Path> }
      : { componentProps: PageInputs<Path> });
/** Pages with required inputs need options. */
type OptionArguments<Path extends PagePath> =
  object extends Options<Path> ? [options?: Options<Path>] : [options: Options<Path>];

/** Opens pages as modals. Pages are looked up in the route table, so that services need not import them. */
@Service()
export class ModalPages {
  private readonly errors = inject(ErrorLog);
  private readonly menu = inject(MenuController);
  private readonly modals = inject(ModalController);
  private readonly failureToast = inject(PageFailureToast);
  private readonly progress = inject(PageProgress);
  private readonly replacedBuild = inject(ReplacedBuild);
  private readonly router = inject(Router);
  /** The inputs of the open pages, by path. */
  private readonly openPages = new Map<string, object>();

  /** Opens the page and returns its result. Returns undefined if it cannot be loaded or is already open. */
  async open<Path extends PagePath, Result = unknown>(
    path: Path,
    ...options: OptionArguments<Path>
  ): Promise<Result | undefined> {
    if (this.openPages.has(path)) return undefined;
    this.openPages.set(path, { ...options[0]?.componentProps });
    try {
      const modal = await this.errors.guard('modal-pages:open', () => this.create(path, ...options));
      if (!modal) return undefined;
      await presentOverlay(modal);
      return (await modal.onWillDismiss<Result>()).data;
    } finally {
      this.openPages.delete(path);
    }
  }

  /** Whether the page is open with this value of an input. */
  isOpen<Path extends PagePath, Name extends keyof PageInputs<Path>>(
    path: Path,
    input: Name,
    value: PageInputs<Path>[Name],
  ): boolean {
    const inputs: Partial<PageInputs<Path>> | undefined = this.openPages.get(path);
    return inputs?.[input] === value;
  }

  /** Opens the full-screen image viewer at `index`. */
  showImages(imgs: readonly { url: string }[], index = 0): Promise<void> {
    return this.open('image-modal', { cssClass: 'photo-modal-class', componentProps: { imgs, index } });
  }

  /** Throws if the path has no page, or the page cannot be loaded. */
  async create<Path extends PagePath>(
    path: Path,
    ...[options]: OptionArguments<Path>
  ): Promise<HTMLIonModalElement> {
    // Before the page loads, which can take longer than the browser remembers the tap.
    keepBackButtonInApp();
    return this.modals.create({ ...options, component: await this.load(path) });
  }

  /** Downloads a page ahead of time. Throws if that fails. */
  async load(path: PagePath): Promise<Type<unknown>> {
    const pageRoute = this.router.config.find(route => route.path === path);
    if (!pageRoute?.loadComponent) throw new Error(`No screen at ${path}`);
    try {
      const file = this.progress.showDuring(Promise.resolve(pageRoute.loadComponent()));
      return ((await file) as { default: Type<unknown> }).default;
    } catch (error) {
      void this.failureToast.show();
      void this.replacedBuild.offerReloadIfNeeded(error);
      throw error;
    }
  }

  /** Dismisses all overlays, including alerts. */
  async closeAll(): Promise<void> {
    await Promise.all(findOverlays().map(overlay => overlay.dismiss()));
  }

  /**
   * Closes the side menu and the overlays that a tap beside them closes. Call this before a link from outside the app
   * opens a screen, which they would cover. The others, such as that of a payment, wait for the user's answer.
   */
  async closeDismissible(): Promise<void> {
    const overlays = findOverlays().filter(({ backdropDismiss }) => backdropDismiss);
    await Promise.all([this.menu.close(), ...overlays.map(overlay => overlay.dismiss())]);
  }
}

const findOverlays = () => [
  ...document.querySelectorAll<HTMLIonModalElement>(
    'ion-modal, ion-alert, ion-action-sheet, ion-loading, ion-popover',
  ),
];
