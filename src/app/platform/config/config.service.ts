import { inject, Service } from '@angular/core';
import { builtInEnvironment, type EnvironmentConfig, mergeEnvironment } from '#domain/config/environment';
import { setCurrency } from '#domain/pricing/round-money';
import { Documents } from '../cloud/documents.ts';
import { LocalStore } from '../storage/local-store.ts';
import { FirstVisitLoader } from './first-visit-loader.ts';

/** How long the first launch waits for the server's settings before it continues with the defaults. */
const FIRST_LOAD_TIMEOUT_MS = 4000;

/** The runtime configuration. Do not cache `environment`: a refresh replaces the whole object. */
@Service()
export class ConfigService {
  environment: EnvironmentConfig = builtInEnvironment;

  private readonly documents = inject(Documents);
  private readonly firstVisit = inject(FirstVisitLoader);
  private readonly store = inject(LocalStore);

  /** Runs as an app initializer, so nothing renders until it resolves. */
  async loadConfig(): Promise<void> {
    const stored = await this.store.get('envConfig');
    // A newer app version may have settings that the cached copy lacks.
    if (stored) this.use({ ...builtInEnvironment, ...stored });
    if (stored) void this.getEnvFromDB(Infinity);
    else
      await Promise.race([
        this.loadFirstVisit(),
        new Promise(resolve => setTimeout(resolve, FIRST_LOAD_TIMEOUT_MS)),
      ]);
  }

  private async loadFirstVisit(): Promise<void> {
    const firstVisit = await this.firstVisit.load();
    if (firstVisit) this.apply(firstVisit.settings);
    else await this.getEnvFromDB(Infinity);
  }

  /** Keeps the current configuration if the read fails. The launch waits for a connection, however long that takes. */
  async getEnvFromDB(timeoutMs?: number): Promise<void> {
    try {
      // eslint-disable-next-line no-restricted-syntax -- `apply` adds the defaults
      this.apply(await this.documents.read('settings/environment', timeoutMs));
    } catch {
      // The next launch tries again.
    }
  }

  private apply(settings: Partial<EnvironmentConfig> & { id?: string } = {}): void {
    const { id: _, ...changed } = settings;
    this.use(mergeEnvironment(this.environment, changed));
    void this.store.set('envConfig', this.environment);
  }

  private use(environment: EnvironmentConfig): void {
    this.environment = environment;
    setCurrency(environment.currencyCode);
  }
}
