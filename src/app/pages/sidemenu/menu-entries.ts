export interface MenuEntry {
  icon: string;
  label: string;
  /** The screen that it opens. */
  route: string;
  /** Only for people who are signed in. */
  signedIn?: true;
  /** Managers see it when they were granted the screen. */
  granted?: true;
}

const shop: MenuEntry = { icon: 'storefront-outline', label: 'SIDEMENU.shop', route: 'tabs' };
const profile: MenuEntry = {
  icon: 'person-outline',
  label: 'SIDEMENU.profile',
  route: 'profile',
  signedIn: true,
};

const administration: readonly MenuEntry[] = [shop, { ...profile, granted: true }];

/** What the side menu offers to each role, from top to bottom. Each screen brings its entry. */
const entriesOf: Record<string, readonly MenuEntry[]> = {
  user: [
    { icon: 'home-outline', label: 'SIDEMENU.home', route: 'tabs' },
    { icon: 'location-outline', label: 'SIDEMENU.my_addresses', route: 'user-addresses', signedIn: true },
    profile,
    { icon: 'language-outline', label: 'SIDEMENU.language_settings', route: 'select-language' },
  ],
  admin: administration,
  manager: administration,
  deliveryAgent: [shop, profile],
  vendor: [shop, profile],
};

/** `permissions` are the names of the screens that a manager was granted. */
export const menuEntries = (role: string, isSignedIn: boolean, permissions: readonly string[]) =>
  (entriesOf[role] ?? []).filter(
    ({ route, signedIn, granted }) =>
      (isSignedIn || !signedIn) && (role !== 'manager' || !granted || permissions.includes(route)),
  );
