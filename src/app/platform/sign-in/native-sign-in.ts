import { SocialLogin, type InitializeOptions } from '@capgo/capacitor-social-login';
import type { Provider, ProviderResult } from '#domain/cloud/protocol';

/** Signs in with the provider's native SDK. */
export async function nativeSignIn(provider: Provider, accounts: InitializeOptions): Promise<ProviderResult> {
  // Only this one: the plugin rejects the whole call if any account is incomplete.
  await SocialLogin.initialize({ [provider]: accounts[provider] });
  try {
    return await signInWith[provider]();
  } catch (error) {
    if ((Object(error) as { code?: string }).code === 'USER_CANCELLED') return { error: 'cancelled' };
    throw error;
  }
}

const signInWith: Record<Provider, () => Promise<ProviderResult>> = {
  async google() {
    const { result } = await SocialLogin.login({ provider: 'google', options: {} }); // includes name and e-mail
    return result.responseType === 'online' ? toResult(result.idToken, result.profile) : toResult(null);
  },
  async facebook() {
    const options = { permissions: ['email'] };
    const { result } = await SocialLogin.login({ provider: 'facebook', options });
    // An iPhone has no access token unless the user allows tracking, which this app never asks for.
    return toResult(result.accessToken?.token ?? result.idToken, {
      ...result.profile,
      givenName: result.profile.name,
    });
  },
  async apple() {
    const options = { scopes: ['name', 'email'] };
    const { result } = await SocialLogin.login({ provider: 'apple', options });
    return toResult(result.idToken, result.profile);
  },
};

interface Profile {
  givenName?: string | null;
  familyName?: string | null;
  email?: string | null;
}

const toResult = (
  credential: string | null | undefined,
  { givenName, familyName, email }: Profile = {},
): ProviderResult =>
  credential
    ? { credential, givenName: givenName ?? '', familyName: familyName ?? '', email: email ?? '' }
    : { error: 'failed' };
