import type { BackendContext } from '#backend/context';
import { text } from '#backend/modules/arguments';
import { callFunction } from '#backend/registry/functions';
import type { RpcHandler } from '#backend/services/auth/client-session';

export const createRpcHandler =
  (backend: BackendContext): RpcHandler =>
  async (request, visit) => {
    const { identity } = backend;
    switch (request.do) {
      case 'resume':
        return identity.resume(text(request.session), visit);
      case 'sendCode':
        return identity.sendCode(text(request.phoneNo), visit);
      case 'signInWithCode':
        return identity.signInWithCode(text(request.verificationId), text(request.code), visit);
      case 'signInWithProvider':
        return identity.signInWithProvider(request.provider, text(request.credential, 10_000), visit);
      case 'signOut':
        return identity.signOut(visit);
      case 'forgetDevice':
        return backend.push.removeDeviceToken(text(request.deviceToken));
      case 'identityToken':
        return identity.identityToken(visit);
      case 'call':
        return callFunction(request.name, request.argument, {
          caller: visit.caller,
          clientIp: visit.address,
          backend,
        });
    }
  };
