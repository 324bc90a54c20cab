import type { Topic } from '#app/bus/bus';
import type { ListEnd } from '../../ui/load-more/load-more.component.ts';

/** What `<app-resource-list>` needs of a list. Only the page that renders the rows knows their type. */
export interface ListState {
  /** The request whose failure ends the loading state, for a list that loads over the bus. */
  readonly topic?: Topic;
  /** Undefined while loading. */
  all(): readonly object[] | undefined;
  visible(): readonly object[];
  end(): ListEnd;
  canReorder?(): boolean;
  load(): void;
  loadMore(): void;
  move?(from: number, to: number): Promise<void>;
}
