import { z } from 'zod';
import { gatewayNames, type GatewayName } from '#domain/payment/gateways';
import type { BackendContext } from '#backend/context';
import { isSignedIn } from '#backend/engine/access/caller';
import type { GatewayAccount } from '#backend/integrations/payments/payment-gateways';
import { callable } from '../../callable.ts';

/** Returns the gateway's account if a new payment can be started with it. */
export async function findOfferedAccount(
  name: GatewayName,
  backend: BackendContext,
): Promise<GatewayAccount | undefined> {
  if (name === 'paytm' && !(await backend.environment()).envPaytmActive) return undefined;
  const account = await backend.gateways.account(name);
  return account?.isActive && account.acceptsCurrency ? account : undefined;
}

/** Lists the gateways that customers can pay through. The app cannot tell by itself, because it cannot read the keys. */
export const getOfferedGateways = callable({
  name: 'payments-getOfferedGateways',
  allow: isSignedIn,
  input: z.undefined(),
  run: async (_, { backend }): Promise<GatewayName[]> => {
    const accounts = await Promise.all(gatewayNames.map(name => findOfferedAccount(name, backend)));
    return gatewayNames.filter((_name, index) => accounts[index]);
  },
});
