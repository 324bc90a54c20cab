import type { SandboxPayment } from './integrations/payments/sandbox/ledger.ts';
import type { ChatViewer } from './modules/chat/presence.ts';
import type { StoredQuote } from './modules/orders/checkout/quotes.ts';
import type { OrderCopy } from './modules/users/order-copies.function.ts';
import type { Account } from './services/auth/accounts.ts';
import type { SentCode } from './services/auth/otp-service.ts';
import type { Session } from './services/auth/sessions.ts';
import type { RateWindow } from './services/shared-rate-limiter.ts';

/** The documents that only the server reads and writes, in addition to those of `domain/records.ts`. */
declare module '#domain/cloud/document-types' {
  interface Records {
    'accounts/{uid}': Account;
    'chatViewers/{id}': ChatViewer;
    'demo/images': { paths: string[] };
    'oneTimeCodes/{id}': SentCode;
    'orderDocuments/{id}': { urls?: string[] };
    'paymentProofs/{orderDocId}': { url: string };
    /** The images of a product's or option's color and barcodes. */
    'productFiles/{id}': { urls?: string[] };
    'quotes/{id}': StoredQuote;
    'rateLimits/{key}': RateWindow;
    'sandboxPayments/{id}': Omit<SandboxPayment, 'id'>;
    'secrets/{name}': { value: string };
    'sessions/{id}': Session;
    'signInWays/{key}': { uid: string };
    'settings/wallet/cashbacks/{id}/usage/{orderDocId}': { userId: string };
    'users/{uid}/orders/{id}': OrderCopy;
    'users/{uid}/referralRewards/{friendId}': { amount: number; createdAt: Date };
  }
}
