export interface MenuEntry {
  icon: string;
  label: string;
  /** The screen that it opens. */
  route: string;
  /** Only for people who are signed in. */
  signedIn?: true;
}

const shop: MenuEntry = { icon: 'storefront-outline', label: 'SIDEMENU.shop', route: 'tabs' };

/** What the side menu offers to each role, from top to bottom. Each screen brings its entry. */
const entriesOf: Record<string, readonly MenuEntry[]> = {
  user: [
    { icon: 'home-outline', label: 'SIDEMENU.home', route: 'tabs' },
    { icon: 'location-outline', label: 'SIDEMENU.my_addresses', route: 'user-addresses', signedIn: true },
  ],
  admin: [shop],
  manager: [shop],
  deliveryAgent: [shop],
  vendor: [shop],
};

export const menuEntries = (role: string, isSignedIn: boolean) =>
  (entriesOf[role] ?? []).filter(entry => isSignedIn || !entry.signedIn);
