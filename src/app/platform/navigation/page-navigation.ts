import type { adminTabs } from '#app/root/routes/admin.routes';
import type { deliveryTabs } from '#app/root/routes/delivery.routes';
import type { shopperTabs } from '#app/root/routes/shopper.routes';
import type { vendorTabs } from '#app/root/routes/vendor.routes';
import type { IonicNavController } from '../ionic.ts';
import type { PagePath } from './page-inputs.ts';
import type { PageStates } from './page-states.ts';

type Tabs = typeof adminTabs & typeof deliveryTabs & typeof shopperTabs & typeof vendorTabs;

/** The path of a page in the tab bar, below "tabs/tabs/". */
export type TabPath = keyof Tabs;

/** The path of any page, as `NavController` takes it. */
export type AppPath = PagePath | 'tabs' | `tabs/tabs/${TabPath}`;

/** The side menu passes this to every page that it opens. */
interface MenuState {
  routeFromSidemenu?: true;
}
type StateAt<Path> = MenuState & (Path extends keyof PageStates ? PageStates[Path] : unknown);
/** The state of the page at `Path`. Where that can be one of several pages, the state must suit all of them. */
export type PageState<Path extends AppPath> = (
  Path extends unknown ? (state: StateAt<Path>) => void : never
) extends (state: infer State) => void
  ? State
  : never;

/** The path of a page that opens without a state. */
export type StatelessPath = { [Path in AppPath]: object extends PageState<Path> ? Path : never }[AppPath];

type Options = NonNullable<Parameters<IonicNavController['navigateForward']>[1]>;
/** The remaining arguments of a function that opens `Path`, for functions that pass them on. */
export type NavigationArguments<Path extends AppPath> =
  object extends PageState<Path>
    ? [options?: Omit<Options, 'state'> & { state?: PageState<Path> }]
    : [options: Omit<Options, 'state'> & { state: PageState<Path> }];

/** Ionic's `NavController`, with paths and states that the compiler checks. */
export interface PageNavigation extends Pick<IonicNavController, 'back' | 'pop' | 'setDirection'> {
  navigateForward<Path extends AppPath>(path: Path, ...options: NavigationArguments<Path>): Promise<boolean>;
  navigateRoot<Path extends AppPath>(path: Path, ...options: NavigationArguments<Path>): Promise<boolean>;
  /** Returns to a page, which still has its state. */
  navigateBack(path: AppPath, options?: Omit<Options, 'state'>): Promise<boolean>;
}
