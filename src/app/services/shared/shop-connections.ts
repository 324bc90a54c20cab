import { computed, DestroyRef, inject, Service, signal } from '@angular/core';
import type { ConnectedServices } from '#domain/config/connected-services';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { Providers } from '#app/platform/sign-in/providers';
import { sharedRequest } from './shared-request.ts';

/** A page that waits for the answer, such as an agent's next delivery, can stay open for hours. */
const RETRY_INTERVAL_MS = 20_000;

/** What screens can offer with the accounts that the shop has connected. Nothing, until `load` has finished. */
@Service()
export class ShopConnections {
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly providers = inject(Providers);
  private readonly services = signal<ConnectedServices | undefined>(undefined);
  private readonly request = sharedRequest(async () => {
    const services = await this.errors.guard('shop-connections:load', () =>
      this.functions.call('settings-getConnectedServices'),
    );
    if (services) this.services.set(services);
    else this.retryTimer = setTimeout(() => void this.load(), RETRY_INTERVAL_MS);
  });
  private retryTimer: ReturnType<typeof setTimeout> | undefined;

  /** Undefined until it is known. */
  readonly hasMap = computed(() => !!this.config.environment.mapTiles || this.services()?.hasBuiltInMap);
  /** Whether an address can be picked on a map. */
  readonly hasAddressMap = computed(() => !!this.hasMap() && !!this.hasGeocoder());
  /** Pick-and-drop and the navigation of agents need the position of an address. Undefined until it is known. */
  readonly hasGeocoder = computed(() => this.services()?.hasGeocoder);
  readonly signInProviders = computed(() => {
    const { signInProviders = [], hasFakeProviders } = this.services() ?? {};
    return signInProviders.filter(name => hasFakeProviders || this.providers.hasNativeSignIn(name));
  });

  constructor() {
    // A page that was opened without a connection does not ask again.
    inject(Connectivity).onReconnect(() => this.load());
    inject(DestroyRef).onDestroy(() => clearTimeout(this.retryTimer));
  }

  /** Asks the server once. A failed request is repeated until it succeeds. */
  async load(): Promise<void> {
    clearTimeout(this.retryTimer);
    if (!this.services()) await this.request();
  }
}
