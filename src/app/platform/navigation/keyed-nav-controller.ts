import { inject, Injectable } from '@angular/core';
import {
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  Router,
} from '@angular/router';
import { filter, firstValueFrom, map, tap } from 'rxjs';
import { IonicNavController } from '#app/platform/ionic';

type Url = Parameters<IonicNavController['navigateForward']>[0];
type Options = Parameters<IonicNavController['navigateForward']>[1];

/** Each navigation ends with one of these events. */
export const END_EVENTS = [NavigationEnd, NavigationCancel, NavigationError, NavigationSkipped];

/**
 * Ionic keeps one page instance per URL. Navigating from a product to the cart and on to another product would return
 * to the first page and drop the cart from the stack. This controller adds the record id and the originating page to
 * the URL, so that each combination gets its own page instance.
 */
@Injectable()
export class KeyedNavController extends IonicNavController {
  private readonly appRouter = inject(Router);
  /** The history state of the pages below the current one, by URL. */
  private readonly coveredStates = new Map<string, object>();
  /** Set while the browser goes back, so that a double tap does not go back twice. */
  private goingBack: Promise<boolean> | undefined;

  override navigateForward(url: Url, options?: Options): Promise<boolean> {
    this.coveredStates.set(this.appRouter.url, { ...(history.state as object) });
    const of = findRecordIdFor(url, options);
    if (!of) return super.navigateForward(url, options);
    if (this.isOpen(url, of)) return Promise.resolve(true); // ignore a double tap
    return super.navigateForward([url, { of, from: this.currentPageName() }], options);
  }

  /**
   * Goes back in the browser's history if the page has the previous entry. Ionic would add an entry, from which the
   * browser's back button leads forward again. Either way the entry has no state: restoring it lets the page show the
   * same record after a reload.
   */
  override async navigateBack(url: Url, options?: Options): Promise<boolean> {
    const hasNavigated = await (this.hasPreviousEntry(url)
      ? (this.goingBack ??= this.goBackInHistory(options).finally(() => (this.goingBack = undefined)))
      : super.navigateBack(url, options));
    const target = this.appRouter.url;
    const state = this.coveredStates.get(target);
    const restore = () => {
      if (this.appRouter.url === target) history.replaceState({ ...state, ...history.state }, '');
    };
    // An entering page would take the state for a new request.
    if (hasNavigated && state) addEventListener('ionViewDidEnter', restore, { capture: true, once: true });
    return hasNavigated;
  }

  /** Angular ignores a navigation to the current URL, such as that of a second shared product without its id. */
  override navigateRoot(url: Url, options?: Options): Promise<boolean> {
    this.coveredStates.clear();
    const of = findRecordIdFor(url, options);
    return super.navigateRoot(of ? [url, { of }] : url, options);
  }

  private hasPreviousEntry(url: Url): boolean {
    if (typeof url !== 'string' || !('navigation' in window)) return false;
    const previous = navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1];
    return (
      !!previous?.sameDocument && new URL(previous.url!).pathname === new URL(url, location.origin).pathname
    );
  }

  private goBackInHistory(options: Options = {}): Promise<boolean> {
    this.setDirection('back', options.animated, options.animationDirection, options.animation);
    const hasNavigated = firstValueFrom(
      this.appRouter.events.pipe(
        tap(event => event instanceof NavigationStart && this.withholdState(event.url)),
        filter(event => END_EVENTS.some(type => event instanceof type)),
        map(event => event instanceof NavigationEnd),
      ),
    );
    history.back();
    return hasNavigated;
  }

  /** Keeps the history entry's state until the page has entered, which would take it for a new request. */
  private withholdState(url: string): void {
    const { extras } = this.appRouter.currentNavigation()!;
    if (extras.state) this.coveredStates.set(url, extras.state);
    delete extras.state;
  }

  private isOpen(url: Url, of: string): boolean {
    const target = this.appRouter.serializeUrl(this.appRouter.createUrlTree([url, { of }]));
    return this.appRouter.url.startsWith(`${target};from=`);
  }

  /** The current page's name: "user-cart" for "/user-cart", and "shop" for "/shop;of=fruit". */
  private currentPageName(): string {
    return this.appRouter.url.split(/[;?]/)[0]!.split('/').at(-1)!;
  }
}

/** Returns the id of the record that a page is opened for. Tab pages have none. */
const findRecordIdFor = (url: Url, options?: Options): string | undefined =>
  typeof url === 'string' && !url.includes('/') ? findRecordId(options?.state) : undefined;

/** The records that editors get whole. Without one they create a new record, and need another URL for that. */
const editedRecords = [
  ...['brandData', 'categoryData', 'editCodeData', 'filterData'],
  ...['offerData', 'regionData', 'serviceData', 'vendorData'],
];

/** Returns the first record id in the navigation state, such as `productId`, `orderId` or `uid`, or else a search text. */
function findRecordId(state: object = {}): string | undefined {
  const entries: [string, unknown][] = Object.entries(state);
  const isKey = (name: string) => name.endsWith('Id') || ['uid', 'searchTxt', 'index'].includes(name);
  const [, id] = entries.find(([name, value]) => isKey(name) && value) ?? [];
  if (id) return (id as string | number).toString();
  const [, record] = entries.find(([name, value]) => editedRecords.includes(name) && value) ?? [];
  return (record as { id?: string } | undefined)?.id;
}
