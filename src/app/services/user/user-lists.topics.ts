import type { WithId } from '#domain/cloud/values';
import type { User } from '#domain/user/user';

export interface UserEntry {
  id: string;
  data: User;
}

/** The roles that have a list. */
export type ListedRole = keyof typeof userListTopics;

export const userListTopics = {
  user: {
    first: 'user:getUsersForAdminUsers',
    more: 'user:loadMoreUsersForAdminUsers',
    rows: 'user:publishUsersForAdminUsers',
    empty: 'user:noUsers',
    end: 'user:usersForAdminProductsLimitReached',
  },
  deliveryAgent: {
    first: 'user:getAgentsForAdminUsers',
    more: 'user:loadMoreAgentsForAdminUsers',
    rows: 'user:publishAgentsForAdminUsers',
    empty: 'user:noAgents',
    end: 'user:noMoreAgents',
  },
  admin: {
    first: 'user:getAdminsForAdminUsers',
    more: 'user:loadMoreAdminsForAdminUsers',
    rows: 'user:publishAdminsForAdminUsers',
    empty: 'user:noAdmins',
    end: 'user:noMoreAdmins',
  },
} as const;

type ListTopics = (typeof userListTopics)[ListedRole];

/** The staff's user lists. Each is published in full, and again whenever a loaded user changes. */
export interface UserListTopics
  extends
    Record<ListTopics['first' | 'more' | 'empty' | 'end'], []>,
    Record<ListTopics['rows'], [users: UserEntry[]]> {
  /** Stops the updates of all lists. */
  'user:removeUserListSubs': [];
  /** Responds with as many users as were loaded before. */
  'user:reloadUserList': [role: ListedRole];
  /** Finds users by the start of their name or number. A new search replaces the previous one. */
  'user:searchUsers': [role: ListedRole, text: string, limit: number];
  'user:publishFoundUsers': [users: UserEntry[], role: ListedRole, text: string];
  'user:removeSearchUsersSubs': [];
  'user:getTotalUsers': [];
  'user:publishTotalUsers': [count: number];
  /** Responds with "user:noUsers" if there are none. The server caps the result of any query. */
  'user:getAllUsers': [];
  'user:publishAllUsersData': [users: WithId<User>[]];
  'user:getAllUsersCount': [];
  'user:publishAllUsersCount': [count: number];
}
