import type { ProviderProfile } from '../accounts.ts';

/** Finds out whom a provider vouches for with this credential; throws Refused when it vouches for nobody. */
export type CredentialVerifier = (credential: string) => Promise<ProviderProfile>;
