import { expect } from 'vitest';
import type { ClientRequest } from '#domain/cloud/protocol';
import { demoUsers } from '#backend/demo/users';
import { test } from './support/fixtures.ts';

/** Each page, a text on it, and the requests that are refused at first, each with the text that it loads. */
const PAGES = [
  [
    '/custom-page?values=["from-the-hills"]',
    'What it brought this time',
    { 'widgets/hills-2': 'Twice a month our lorry climbs' },
  ],
  [`/vendor-info;of=${demoUsers.vendor.uid}`, 'Ground last week', { 'widgets/spices-2': 'Since 1952' }],
  [
    '/product-details;of=filter-coffee-wayanad',
    'Add to cart',
    { 'widgets/coffee-1': 'ten minutes of patience', 'search-findProducts': 'Products you may also like' },
  ],
] as const;

test.for([
  ...PAGES.map(visit => ['after a reconnect', ...visit] as const),
  ['once the server answers again', ...PAGES[0]] as const,
])('shows %s what could not be read of %s', async ([recovery, url, shown, refused], { page }) => {
  let state: 'refusing' | 'offline' | 'online' = 'refusing';
  let disconnect = () => {};
  let refusedConnections = 0;
  const seen = new Set<string>();
  await page.routeWebSocket(/\/cloud/, socket => {
    if (state === 'offline') {
      refusedConnections++;
      return void socket.close();
    }
    const server = socket.connectToServer();
    disconnect = () => void socket.close();
    socket.onMessage(message => {
      const request = JSON.parse(String(message)) as ClientRequest;
      const name = 'path' in request ? request.path : 'name' in request ? request.name : '';
      if (state !== 'refusing' || !(name in refused)) return server.send(message);
      seen.add(name);
      socket.send(JSON.stringify({ id: request.id, error: 'unavailable', message: '' }));
    });
  });
  await page.goto(url);
  await page.getByText(shown).and(page.locator(':visible')).first().waitFor();
  await expect.poll(() => [...seen].sort()).toEqual(Object.keys(refused).sort());
  for (const text of Object.values(refused)) expect(await page.getByText(text).count()).toBe(0);

  if (recovery === 'after a reconnect') {
    state = 'offline';
    disconnect();
    await expect.poll(() => refusedConnections).toBeGreaterThan(0);
  }
  state = 'online';
  for (const text of Object.values(refused)) await page.getByText(text).waitFor();
});
