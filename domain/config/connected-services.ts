import type { Provider } from '../cloud/protocol.ts';

/** What the shop can do with the accounts that its operator has connected. Screens do without the rest. */
export interface ConnectedServices {
  /** Finds addresses, places, distances and routes. */
  hasGeocoder: boolean;
  /** In the sandbox, the server draws the map itself. Elsewhere `mapTiles` names the map's provider. */
  hasBuiltInMap: boolean;
  /** The providers whose credentials the server can verify. */
  signInProviders: readonly Provider[];
  /** In the sandbox, a page of the server imitates the providers, also in a browser. */
  hasFakeProviders: boolean;
}
