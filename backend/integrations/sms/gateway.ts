import type { SendSms } from './sms-service.ts';

/** The URL of an HTTP SMS gateway and the request format that it expects. */
export interface SmsGatewayConfig {
  url: string;
  authorization?: string;
  /** Body template with {to} and {text} placeholders. Sent as JSON if it starts with a brace, otherwise as a form. */
  body: string;
}

const MAX_REASON_LENGTH = 500;

export function createSmsGateway({ url, authorization, body }: SmsGatewayConfig): SendSms {
  const isJson = body.startsWith('{');
  const escape = (value: string) => (isJson ? JSON.stringify(value).slice(1, -1) : encodeURIComponent(value));
  return async (phoneNo, text) => {
    const response = await fetch(url, {
      method: 'POST',
      headers: {
        'Content-Type': isJson ? 'application/json' : 'application/x-www-form-urlencoded',
        ...(authorization && { Authorization: authorization }),
      },
      body: body.replace(/\{(to|text)\}/g, (_, placeholder) => escape(placeholder === 'to' ? phoneNo : text)),
      signal: AbortSignal.timeout(10_000),
    });
    if (response.ok) return;
    // The provider's reason may repeat the message, whose sign-in code and phone number must not be logged.
    const reason = (await response.text()).slice(0, MAX_REASON_LENGTH).replace(/\d[\d\s-]{2,}\d/g, '…');
    throw new Error(`The SMS gateway responded with ${response.status}: ${reason}`);
  };
}
