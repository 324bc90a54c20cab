import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { BackendProcess } from './backend-process.ts';
import { freePort } from '../tools/free-port.mjs';

const AUTHORIZATION = 'Bearer secret';

/** The settings that docs/deployment.md enters on the command line. */
const environment = {
  storeName: 'Eisen Huber',
  supportPhone: '+498912345678',
  defaultCountryCode: '+49',
  phoneLength: [10, 11],
  timeZone: 'Europe/Berlin',
  currencyCode: 'EUR',
  taxType: 'MwSt.',
  DEFAULT_APP_LANG: 'de',
};

export interface RealShop {
  backend: BackendProcess;
  /** What customers and staff have received. */
  sentMessages: readonly { to: string; text: string }[];
  /** Returns the sign-in code that was last sent to a number with its country code. */
  lastCode(phoneNo: string): string;
  close(): Promise<void>;
}

/**
 * Starts a German shop as docs/deployment.md does: with an empty database, text messages through a real gateway, and no
 * other account.
 */
export async function openRealShop(): Promise<RealShop> {
  const sentMessages: { to: string; text: string }[] = [];
  const smsGateway = createServer((request, response) => {
    let body = '';
    request.on('data', (chunk: Buffer) => (body += chunk.toString()));
    request.on('end', () => {
      const isAccepted = request.headers.authorization === AUTHORIZATION;
      if (isAccepted) sentMessages.push(JSON.parse(body) as (typeof sentMessages)[0]);
      response.writeHead(isAccepted ? 200 : 401).end();
    });
  });
  await new Promise<void>(resolve => smsGateway.listen(0, '127.0.0.1', resolve));
  const port = await freePort();
  const backend = await BackendProcess.open(
    {
      HOST: '127.0.0.1',
      PORT: String(port),
      PUBLIC_URL: `http://localhost:${port}`,
      BEHIND_PROXY: 'yes',
      DEMO_SHOP: '',
      TEXT_MESSAGES_URL: `http://127.0.0.1:${(smsGateway.address() as AddressInfo).port}/send`,
      TEXT_MESSAGES_AUTHORIZATION: AUTHORIZATION,
    },
    'backend/main.ts',
  );
  await backend.change('settings/environment', environment);
  return {
    backend,
    sentMessages,
    lastCode: phoneNo => /\d{6}/.exec(sentMessages.findLast(({ to }) => to === phoneNo)!.text)![0],
    async close() {
      await backend.close();
      smsGateway.close();
    },
  };
}
