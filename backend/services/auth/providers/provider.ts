import type { ProviderProfile } from '../accounts.ts';

/** Verifies a provider's credential and returns the user's profile. Throws `ApiError` if it is invalid. */
export type CredentialVerifier = (credential: string) => Promise<ProviderProfile>;
