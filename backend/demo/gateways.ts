import { gatewayNames } from '#domain/payment/gateways';
import { keyFields, SANDBOX_ID } from '#backend/integrations/payments/accounts';
import { SANDBOX_SECRET } from '#backend/integrations/payments/sandbox/keys';
import type { Records } from './records.ts';

/** Activates every gateway with the keys of the sandbox. */
export const gatewayRecords: Records = Object.fromEntries(
  gatewayNames.flatMap(gateway => {
    const fields = keyFields[gateway];
    const id = { [fields.id]: SANDBOX_ID };
    const isIdPrivate = gateway === 'cashfree';
    return [
      [`payment/${gateway}`, { active: true, ...(!isIdPrivate && id) }],
      [`payment/${gateway}/private/keys`, { [fields.secret]: SANDBOX_SECRET, ...(isIdPrivate && id) }],
    ];
  }),
);
