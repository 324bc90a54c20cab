import { SocialLogin, type InitializeOptions } from '@capgo/capacitor-social-login';
import type { Provider, ProviderResult } from '#domain/cloud/protocol';

/** The provider's own sign-in, as its software on the phone shows it. */
export async function nativeSignIn(provider: Provider, accounts: InitializeOptions): Promise<ProviderResult> {
  await SocialLogin.initialize(accounts);
  try {
    return await signInWith[provider]();
  } catch (error) {
    if (Object(error).code === 'USER_CANCELLED') return { refused: 'cancelled' };
    throw error;
  }
}

const signInWith: Record<Provider, () => Promise<ProviderResult>> = {
  async google() {
    const options = { scopes: ['email', 'profile'] };
    const { result } = await SocialLogin.login({ provider: 'google', options });
    return result.responseType === 'online' ? answer(result.idToken, result.profile) : answer(null);
  },
  async facebook() {
    const options = { permissions: ['email'] };
    const { result } = await SocialLogin.login({ provider: 'facebook', options });
    return answer(result.accessToken?.token, { ...result.profile, givenName: result.profile.name });
  },
  async apple() {
    const options = { scopes: ['name', 'email'] };
    const { result } = await SocialLogin.login({ provider: 'apple', options });
    return answer(result.idToken, result.profile);
  },
};

interface Profile {
  givenName?: string | null;
  familyName?: string | null;
  email?: string | null;
}

const answer = (
  credential: string | null | undefined,
  { givenName, familyName, email }: Profile = {},
): ProviderResult =>
  credential
    ? { credential, givenName: givenName ?? '', familyName: familyName ?? '', email: email ?? '' }
    : { refused: 'failed' };
