import { gatewayNames } from '#domain/payment/gateways';
import { SANDBOX_ID } from '#backend/integrations/payments/accounts';
import { gatewayDefinitions } from '#backend/integrations/payments/gateway-definitions';
import { SANDBOX_SECRET } from '#backend/integrations/payments/sandbox/keys';
import type { Records } from './records.ts';

/** Activates every gateway with the keys of the sandbox. */
export const gatewayRecords: Records = Object.fromEntries(
  gatewayNames.flatMap(gateway => {
    const { keyFields: fields, isIdPrivate } = gatewayDefinitions[gateway];
    const id = { [fields.id]: SANDBOX_ID };
    return [
      [`payment/${gateway}`, { active: true, ...(!isIdPrivate && id) }],
      [`payment/${gateway}/private/keys`, { [fields.secret]: SANDBOX_SECRET, ...(isIdPrivate && id) }],
    ];
  }),
);
