import type { Backend } from './backend.ts';
import { text } from './functions/arguments.ts';
import { callFunction } from './functions/index.ts';
import type { AnswerOthers } from './visit.ts';

export const answerOthers =
  (backend: Backend): AnswerOthers =>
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
        return backend.push.forget(text(request.deviceToken));
      case 'identityToken':
        return identity.identityToken(visit);
      case 'call':
        return callFunction(request.name, request.argument, {
          caller: visit.caller,
          address: visit.address,
          backend,
        });
    }
  };
