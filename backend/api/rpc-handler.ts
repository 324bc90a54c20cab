import type { BackendContext } from '#backend/context';
import { callFunction } from '#backend/registry/functions';
import type { RpcHandler } from '#backend/services/auth/client-session';

/** Routes validated authentication requests and function calls to the services that handle them. */
export const createRpcHandler =
  (backend: BackendContext): RpcHandler =>
  async (request, client) => {
    const { auth } = backend;
    switch (request.do) {
      case 'resume':
        return auth.resume(request.session, client);
      case 'sendCode':
        return auth.sendCode(request.phoneNo, client);
      case 'signInWithCode':
        return auth.signInWithCode(request.verificationId, request.code, client);
      case 'signInWithProvider':
        return auth.signInWithProvider(request.provider, request.credential, client);
      case 'signOut':
        return auth.signOut(client);
      case 'forgetDevice':
        return backend.push.removeDeviceToken(request.deviceToken);
      case 'identityToken':
        return auth.identityToken(client);
      case 'call':
        return callFunction(request.name, request.argument, {
          caller: client.caller,
          clientIp: client.address,
          connectionSignal: client.signal,
          backend: { ...backend, maps: backend.mapsQuota.limit(backend.maps, client) },
        });
    }
  };
