import { inject, Service } from '@angular/core';
import { builtInEnvironment, type EnvironmentConfig, mergeEnvironment } from '#domain/config/environment';
import { Documents } from '../cloud/documents.ts';
import { LocalStore } from '../storage/local-store.ts';

/** How long the first launch waits for the server's settings before it continues with the defaults. */
const FIRST_LOAD_TIMEOUT_MS = 4000;

/** The runtime configuration. Do not cache `environment`: a refresh replaces the whole object. */
@Service()
export class ConfigService {
  environment: EnvironmentConfig = builtInEnvironment;

  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);

  /** Runs as an app initializer, so nothing renders until it resolves. */
  async loadConfig(): Promise<void> {
    const stored = await this.store.get('envConfig');
    // A newer app version may have settings that the cached copy lacks.
    if (stored) this.environment = { ...builtInEnvironment, ...stored };
    const refreshed = this.getEnvFromDB();
    if (!stored)
      await Promise.race([refreshed, new Promise(resolve => setTimeout(resolve, FIRST_LOAD_TIMEOUT_MS))]);
  }

  async getEnvFromDB(): Promise<void> {
    try {
      const settings = await this.documents.read<Partial<EnvironmentConfig>>(
        'settings/environment',
        Infinity,
      );
      if (!settings) return;
      const { id: _, ...changed } = settings;
      this.environment = mergeEnvironment(this.environment, changed);
      void this.store.set('envConfig', this.environment);
    } catch {
      // Keep the current configuration if the read is rejected.
    }
  }
}
