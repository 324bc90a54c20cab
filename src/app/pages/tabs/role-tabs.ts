import type { Role } from '#domain/user/role';
import type { LabelKey } from '#app/platform/labels/label-keys';
import type { TabPath } from '#app/platform/navigation/page-navigation';

export interface Tab {
  path: TabPath;
  /** The filled icon of the active tab. Inactive tabs use the same name with "-outline". */
  icon: string;
  label: LabelKey;
  showsUnread?: true;
}

const home: Tab = { path: 'shop-categories', icon: 'home', label: 'TABS.home' };
const chat: Tab = { path: 'chat-bot', icon: 'chatbubbles', label: 'TABS.chat', showsUnread: true };

const tabsByRole: Record<Role | '', readonly Tab[]> = {
  user: [
    home,
    { path: 'all-categories', icon: 'grid', label: 'TABS.categories' },
    { path: 'user-order-history', icon: 'cube', label: 'TABS.orders' },
    chat,
    { path: 'all-offers', icon: 'pricetags', label: 'TABS.offers' },
  ],
  admin: [
    home,
    { path: 'admin-orders', icon: 'cube', label: 'TABS.orders' },
    { path: 'admin-home', icon: 'chatbubbles', label: 'TABS.messages' },
    { path: 'admin-allusers', icon: 'people', label: 'TABS.users' },
  ],
  deliveryAgent: [home, { path: 'delivery-orders', icon: 'cube', label: 'TABS.orders' }],
  vendor: [home, { path: 'vendor-orders', icon: 'cube', label: 'TABS.orders' }, chat],
  // Managers navigate through the side menu, and guests only have the home page.
  manager: [],
  '': [],
};

/** An operator can store a role that does not exist. */
export const roleTabs = (role: Role | ''): readonly Tab[] => tabsByRole[role] ?? [home];
