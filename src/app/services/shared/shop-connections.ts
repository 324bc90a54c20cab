import { computed, inject, Service, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { Provider } from '#domain/cloud/protocol';
import type { ConnectedServices } from '#domain/config/connected-services';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';

/** What screens can offer with the accounts that the shop has connected. Nothing, until `load` has finished. */
@Service()
export class ShopConnections {
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly services = signal<ConnectedServices | undefined>(undefined);
  private pendingLoad: Promise<void> | undefined;

  readonly hasMap = computed(() => !!this.services()?.hasBuiltInMap || !!this.config.environment.mapTiles);
  /** Whether an address can be picked on a map. */
  readonly hasAddressMap = computed(() => this.hasMap() && !!this.services()?.hasGeocoder);
  readonly signInProviders = computed(() => {
    const { signInProviders = [], hasFakeProviders } = this.services() ?? {};
    return signInProviders.filter(name => hasFakeProviders || this.hasNativeSignIn(name));
  });

  /** Asks the server once. A failed request is repeated by the next caller. */
  async load(): Promise<void> {
    if (this.services()) return;
    await (this.pendingLoad ??= this.errors
      .guard('shop-connections:load', async () =>
        this.services.set(await this.functions.call('settings-getConnectedServices')),
      )
      .finally(() => (this.pendingLoad = undefined)));
  }

  /** A real provider needs its plugin, so it works only in the phone app. */
  private hasNativeSignIn(provider: Provider): boolean {
    const { webClientId, facebook, apple } = this.config.environment;
    const account = { google: webClientId, facebook: facebook.appId, apple: apple.clientId }[provider];
    return !!account && Capacitor.isNativePlatform();
  }
}
