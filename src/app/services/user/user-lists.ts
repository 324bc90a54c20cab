import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import { usersByPrefix, usersByRole } from '#domain/user/user-queries';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { LivePager } from '#app/platform/cloud/live-pager';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { userListTopics, type ListedRole, type UserEntry } from './user-lists.topics.ts';

const COUNTER_PATH = 'analytics/users';

const toEntry = ({ id, ...data }: WithId<User>): UserEntry => ({ id, data });

/** Lists, searches and counts users for staff. */
@Service()
export class UserLists {
  private readonly bus = serviceBus('user-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly subscriptions: Partial<Record<'all' | 'search' | 'total', LiveSubscription>> = {};

  initializeSubscriptions(): void {
    const { bus } = this;
    for (const role of Object.keys(userListTopics) as ListedRole[]) this.serveList(role);
    bus.on('user:searchUsers', (role, text, limit) => this.searchUsers(role, text, limit));
    bus.on('user:removeSearchUsersSubs', () => this.subscriptions.search?.stop());
    bus.on('user:getTotalUsers', () => this.getTotalUsers());
    bus.on('user:getAllUsers', () => this.getAllUsers());
    bus.on('user:getAllUsersCount', async () => {
      const counter = await this.documents.read(COUNTER_PATH);
      bus.publish('user:publishAllUsersCount', counter?.count ?? 0);
    });
    bus.on('auth:signedOut', () => {
      for (const subscription of Object.values(this.subscriptions)) subscription.stop();
    });
  }

  private serveList(role: ListedRole): void {
    const { bus, config } = this;
    const topics = userListTopics[role];
    const pager = new LivePager(this.documents, 'users', usersByRole(role), {
      onRows: users => bus.publish(topics.rows, users.map(toEntry)),
      onEmpty: () => bus.publish(topics.empty),
      onEnd: () => bus.publish(topics.end),
    });
    bus.on(topics.first, () => pager.loadFirstPage(config.environment.usersScrollLimit));
    bus.on(topics.more, () => pager.loadMore(config.environment.usersScrollLimit));
    bus.on('user:reloadUserList', reloaded =>
      reloaded === role ? pager.reload(config.environment.usersScrollLimit) : undefined,
    );
    bus.on('user:removeUserListSubs', () => pager.stop());
    bus.on('auth:signedOut', () => pager.close());
  }

  private searchUsers(role: ListedRole, text: string, limit: number): Promise<void> {
    this.subscriptions.search?.stop();
    const query = { ...usersByPrefix(role, text, this.config.environment.defaultCountryCode), limit };
    const search = this.documents.watchWithFirstResult('users', query, users =>
      this.bus.publish('user:publishFoundUsers', users.map(toEntry), role, text),
    );
    this.subscriptions.search = search;
    return search.firstResult;
  }

  private getTotalUsers(): void {
    this.subscriptions.total?.stop();
    this.subscriptions.total = this.documents.watchOne(COUNTER_PATH, counter =>
      this.bus.publish('user:publishTotalUsers', counter?.count ?? 0),
    );
  }

  private getAllUsers(): void {
    this.subscriptions.all?.stop();
    this.subscriptions.all = this.documents.watch('users', {}, users => {
      if (users.length) this.bus.publish('user:publishAllUsersData', users);
      else this.bus.publish('user:noUsers');
    });
  }
}
