import { computed, effect, signal, untracked, type Signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import type { ListState } from '#app/components/admin/list/list-state';
import { TYPING_PAUSE_MS } from '#app/components/admin/list/paged-list';
import type { ListEnd } from '#app/components/ui/load-more/load-more.component';
import { userListTopics, type ListedRole, type UserEntry } from '#app/services/user/user-lists.topics';
import { UserSearchPipe } from './user-search.pipe.ts';

const SEARCH_PAGE_SIZE = 20;

/**
 * The users of one role. A search matches any part of the loaded users' names and numbers, and the start of everyone
 * else's, which the server can look up in an index. Create it in a field initializer.
 */
export class UserList implements ListState {
  readonly all = computed(() => {
    const [text, loaded, found] = [this.search(), this.loaded(), this.found()];
    if (!text) return loaded;
    const matches = new UserSearchPipe().transform(loaded ?? [], text);
    if (!found) return matches.length ? matches : undefined;
    return [...matches, ...found.filter(({ id }) => !matches.some(match => match.id === id))];
  });
  readonly visible = computed(() => this.all() ?? []);
  readonly end = computed(() => (this.search() ? this.foundEnd() : this.loadedEnd()));

  private readonly bus = screenBus('admin-allusers-page');
  private readonly role: ListedRole;
  private readonly search: Signal<string>;
  private readonly loaded = signal<readonly UserEntry[] | undefined>(undefined);
  private readonly loadedEnd = signal<ListEnd>('nothing');
  private readonly found = signal<readonly UserEntry[] | undefined>(undefined);
  private readonly foundEnd = signal<ListEnd>('nothing');
  private searchLimit = SEARCH_PAGE_SIZE;
  /** The first page is requested again when the list reopens, with its rows still shown. */
  private nextRequest: 'first' | 'more' = 'more';

  /** `search` must be empty while another list is shown, because the service runs one search at a time. */
  constructor(role: ListedRole, search: () => string) {
    this.role = role;
    this.search = computed(() => search().trim());
    const { bus } = this;
    const topics = userListTopics[role];
    bus.on(topics.rows, users => this.receivePages(users));
    bus.on(topics.empty, () => this.receivePages([]));
    bus.on(topics.end, () => this.loadedEnd.set('nothing'));
    for (const request of ['first', 'more'] as const)
      bus.onFailure(topics[request], () => {
        this.nextRequest = request;
        this.loadedEnd.set('failure');
      });
    bus.on('user:publishFoundUsers', (users, foundRole, text) => {
      if (foundRole !== role || text !== this.search()) return;
      this.found.set(users);
      this.foundEnd.set(users.length < this.searchLimit ? 'nothing' : 'more');
    });
    bus.onFailure('user:searchUsers', () => this.foundEnd.set('failure'));

    effect(onCleanup => {
      if (!this.search()) return;
      untracked(() => this.resetSearch());
      const timer = setTimeout(() => this.requestSearch(), TYPING_PAUSE_MS);
      onCleanup(() => {
        clearTimeout(timer);
        bus.publish('user:removeSearchUsersSubs');
      });
    });
  }

  load(): void {
    this.loadedEnd.set('nothing');
    this.bus.publish(userListTopics[this.role].first);
    if (this.foundEnd() !== 'failure' || !this.search()) return;
    this.resetSearch();
    this.requestSearch();
  }

  /** Continues where the list was when `stop` ended its updates. */
  resume(): void {
    if (this.search()) this.requestSearch();
    this.bus.publish('user:reloadUserList', this.role);
  }

  stop(): void {
    this.bus.publish('user:removeSearchUsersSubs');
    this.bus.publish('user:removeUserListSubs');
  }

  loadMore(): void {
    if (!this.search()) {
      this.loadedEnd.set('more');
      return this.bus.publish(userListTopics[this.role][this.nextRequest]);
    }
    this.foundEnd.set('more');
    this.searchLimit = (this.found()?.length ?? 0) + SEARCH_PAGE_SIZE;
    this.requestSearch();
  }

  private receivePages(users: readonly UserEntry[]): void {
    this.nextRequest = 'more';
    this.loaded.set(users);
    this.loadedEnd.set(users.length ? 'more' : 'nothing');
  }

  private resetSearch(): void {
    this.searchLimit = SEARCH_PAGE_SIZE;
    this.found.set(undefined);
    this.foundEnd.set('nothing');
  }

  private requestSearch(): void {
    this.bus.publish('user:searchUsers', this.role, this.search(), this.searchLimit);
  }
}
