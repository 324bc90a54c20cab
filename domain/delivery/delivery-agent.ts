import type { User } from '../user/user.ts';

/** Whether the user can be given deliveries. A blocked agent cannot. */
export const isActiveAgent = (user: Pick<User, 'role' | 'active'> | undefined): boolean =>
  user?.role === 'deliveryAgent' && user.active !== false;
