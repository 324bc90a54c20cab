import type { AddressInfo } from 'node:net';
import { answerOthers } from './answer-others.ts';
import { openDoor } from './back-office/door.ts';
import { CannotOpen } from './cannot-open.ts';
import { appFolder, openBackend, type Backend } from './backend.ts';
import { fillDemoShop } from './demo/fill-demo-shop.ts';
import { demoPictures } from './demo/pictures/route.ts';
import { Access } from './documents/access.ts';
import { acceptClients } from './documents/clients/accept-clients.ts';
import { Jobs } from './documents/jobs.ts';
import { openStore } from './documents/open-store.ts';
import { rules } from './documents/rules/index.ts';
import type { Store } from './documents/store.ts';
import { fileRoutes } from './files/routes.ts';
import { getSearchKey } from './functions/search/get-search-key.ts';
import { prepareSearch } from './search/keep-entries.ts';
import { webServer } from './server.ts';
import type { Settings } from './settings.ts';
import { triggers } from './triggers/index.ts';
import { jobs } from './triggers/jobs.ts';
import { AppFiles } from './web/app-files.ts';

/** The whole shop, running. */
export interface Shop {
  backend: Backend;
  port: number;
  close(): Promise<void>;
}

/** The shop's records, with all that follows a change of them. */
export async function openRecords(settings: RecordsSettings): Promise<Store> {
  const store = await openStore(settings, triggers);
  await prepareSearch(store.database);
  if (settings.demoShop) await fillDemoShop(store, settings);
  return store;
}

type RecordsSettings = Pick<Settings, 'dataDir' | 'databaseUrl' | 'publicUrl' | 'demoShop'>;

export async function openShop(settings: Settings): Promise<Shop> {
  const store = await openRecords(settings);
  const backend = await openBackend(settings, store);
  const work = new Jobs(store, jobs, backend);
  const routes = [...backend.standInRoutes, demoPictures, ...fileRoutes(backend), getSearchKey(backend)];
  const app = new AppFiles(appFolder);
  const server = webServer(routes, asked => app.answer(asked), settings.behindProxy);

  await new Promise<void>((opened, failed) => {
    server.once('error', failed);
    server.listen(settings.port, opened);
  }).catch(async error => {
    await store.close();
    throw error.code === 'EADDRINUSE' ? portInUse(settings.port) : error;
  });
  const endClients = acceptClients(
    server,
    { store, access: new Access(rules), callers: backend.callers, answerOthers: answerOthers(backend) },
    settings,
  );
  await work.start();
  const closeDoor = await openDoor(settings.dataDir, store);

  return {
    backend,
    port: (server.address() as AddressInfo).port,
    async close() {
      endClients();
      closeDoor();
      const closed = new Promise(done => server.close(done));
      // Whoever is being answered gets a moment, but nobody keeps the shop open.
      setTimeout(() => server.closeAllConnections(), 1_000).unref();
      await Promise.all([closed, work.stop()]);
      await store.close();
    },
  };
}

const portInUse = (port: number) =>
  new CannotOpen(
    `Another program listens on port ${port}. End that one first, or choose another port (PORT).`,
  );
