import { AsyncLocalStorage } from 'node:async_hooks';

/** One connection of an account, for which the server does some work. */
export interface Client {
  /** A user's id or, for guests, their network address. Its connections share the account's turns and time. */
  readonly account: string;
  /** Staff work with long lists, and are trusted with the server's time. */
  readonly isStaff: boolean;
  /** Whether a guest has disconnected, so that nobody needs the response. Users have writes that must still be saved. */
  readonly isAbandoned?: () => boolean;
  /** Nobody waits for this work as for a response, so requests go first. */
  readonly isBackground?: true;
}

const clients = new AsyncLocalStorage<Client | undefined>();

/** The client whose request is being handled, or undefined for the server's own work. */
export const currentClient = (): Client | undefined => clients.getStore();

/** Does some work, and all that follows from it, on behalf of the client. */
export const runForClient = <Result>(client: Client | undefined, work: () => Result): Result =>
  clients.run(client, work);
