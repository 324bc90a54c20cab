import { inject, Service } from '@angular/core';
import { builtInEnvironment, type EnvironmentConfig, mergeEnvironment } from '#domain/config/environment';
import { Documents } from '../cloud/documents.ts';
import { LocalStore } from '../storage/local-store.ts';

/** Milliseconds that the very first start waits for the shop's settings before it goes on without them. */
const longestWait = 4000;

/** Read `environment` at the moment of use: a refresh replaces the whole record. */
@Service()
export class ConfigService {
  environment: EnvironmentConfig = builtInEnvironment;

  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);

  /** The app shows nothing before this is done. */
  async loadConfig(): Promise<void> {
    const stored = await this.store.get('envConfig');
    // A newer app may know settings that the phone has not kept.
    if (stored) this.environment = { ...builtInEnvironment, ...stored };
    const refreshed = this.getEnvFromDB();
    if (!stored) await Promise.race([refreshed, new Promise(resolve => setTimeout(resolve, longestWait))]);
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
      // Refused: the shop goes on as it was.
    }
  }
}
