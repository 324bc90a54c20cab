import type { SendSms } from './sms-service.ts';

/** The web address of a company that carries text messages, and what it wants to be sent there. */
export interface SmsGatewayConfig {
  url: string;
  authorization?: string;
  /** With {to} and {text} in it: JSON when it begins with a brace, else the fields of a form. */
  body: string;
}

export function createSmsGateway({ url, authorization, body }: SmsGatewayConfig): SendSms {
  const isJson = body.startsWith('{');
  const written = (value: string) =>
    isJson ? JSON.stringify(value).slice(1, -1) : encodeURIComponent(value);
  return async (phoneNo, text) => {
    const answer = await fetch(url, {
      method: 'POST',
      headers: {
        'Content-Type': isJson ? 'application/json' : 'application/x-www-form-urlencoded',
        ...(authorization && { Authorization: authorization }),
      },
      body: body.replace(/\{(to|text)\}/g, (_, what) => written(what === 'to' ? phoneNo : text)),
      signal: AbortSignal.timeout(10_000),
    });
    // Its text may repeat the message, and codes stay out of the log.
    if (!answer.ok) throw new Error(`The text message gateway answered ${answer.status}`);
  };
}
